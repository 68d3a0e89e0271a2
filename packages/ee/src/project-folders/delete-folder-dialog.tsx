/*
 * Asks the user to confirm before a project folder is deleted, and sends the deletion on
 * confirmation. The dialog is open for as long as it is mounted, so `onClose` has to make the
 * parent unmount it.
 */
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Folder } from '@quorvel/core/types/project.ts'
import { Confirm } from '@quorvel/views/modals/confirm.tsx'
import { useDeleteFolder } from './folder-data.ts'
import { useFoldersT } from './use-folders-t.ts'

interface DeleteFolderDialogProps {
  folder: Folder
  onClose: () => void
}

export default function DeleteFolderDialog({ folder: { id, name }, onClose }: DeleteFolderDialogProps) {
  const t = useFoldersT()
  // `mutateAsync` returns a promise that rejects on failure. `onConfirm` passes it on, so the
  // outcome reaches `Confirm`.
  const { mutateAsync: remove } = useDeleteFolder(useWorkspaceId())

  return (
    <Confirm
      open
      onOpenChange={onClose}
      destructive
      title={t(($) => $.delete_title, { name })}
      description={t(($) => $.delete_description)}
      cancelLabel={t(($) => $.cancel)}
      confirmLabel={t(($) => $.delete_confirm)}
      failure={t(($) => $.toast_delete_failed)}
      onConfirm={() => remove(id)}
    />
  )
}
