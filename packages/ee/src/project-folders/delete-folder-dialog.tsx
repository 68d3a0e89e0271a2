import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Folder } from '@quorvel/core/types/project.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { toast } from 'sonner'
import { useDeleteFolder } from './folder-data.ts'
import { useFoldersT } from './use-folders-t.ts'

interface DeleteFolderDialogProps {
  folder: Folder
  onClose: () => void
}

export default function DeleteFolderDialog({ folder: { id, name }, onClose }: DeleteFolderDialogProps) {
  const t = useFoldersT()
  const failureText = useFailureText()
  const { mutateAsync: remove, isPending } = useDeleteFolder(useWorkspaceId())

  const confirm = async () => {
    if (isPending) return
    try {
      await remove(id)
      onClose()
    } catch (error) {
      const otherwise = t(($) => $.toast_delete_failed)
      toast.error(failureText(error, otherwise))
    }
  }
  return (
    <AlertDialog open onOpenChange={(open) => !open && !isPending && onClose()}>
      <ConfirmContent
        destructive
        busy={isPending}
        title={t(($) => $.delete_title, { name })}
        description={t(($) => $.delete_description)}
        cancelLabel={t(($) => $.cancel)}
        confirmLabel={t(($) => $.delete_confirm)}
        onConfirm={() => void confirm()}
      />
    </AlertDialog>
  )
}
