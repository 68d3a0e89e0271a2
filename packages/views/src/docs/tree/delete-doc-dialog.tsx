import { useDeleteDoc, useDeleteDocFolder } from '@quorvel/core/docs/doc-mutations.ts'
import type { DocTreeItem } from '@quorvel/core/docs/doc-tree.ts'
import { dropUnsentDocTexts } from '@quorvel/core/docs/unsent-doc-texts.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'
import { useDocFailureToast } from './use-doc-failure-toast.ts'

interface DeleteDocDialogProps {
  /** The document or folder to delete. The dialog is open while it is set. */
  target: DocTreeItem | undefined
  onOpenChange: (open: boolean) => void
}

/** Asks for confirmation before a document or folder is deleted. Navigates away if its page is open. */
export function DeleteDocDialog({ target, onOpenChange }: DeleteDocDialogProps) {
  const { t } = useT('docs')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { pathname, push } = useNavigation()
  const reportFailure = useDocFailureToast()
  const { mutateAsync: deleteDoc, isPending: isDeletingDoc } = useDeleteDoc()
  const { mutateAsync: deleteFolder, isPending: isDeletingFolder } = useDeleteDocFolder()
  const isPending = isDeletingDoc || isDeletingFolder
  const shown = useLastWhileOpen(target !== undefined, target)

  const confirm = async () => {
    if (!target || isPending) return
    const { id } = target.item
    const isOpenPage =
      target.kind === 'folder' ? pathname === paths.docFolder(id) : `${pathname}/`.startsWith(`${paths.docDetail(id)}/`)
    try {
      if (target.kind === 'folder') await deleteFolder(id)
      else {
        await deleteDoc(id)
        dropUnsentDocTexts(ws, id)
      }
      onOpenChange(false)
      if (isOpenPage) push(paths.docs())
    } catch (error) {
      reportFailure(error, 'delete')
    }
  }
  const title = shown?.item.title || t(($) => $.untitled)
  const isFolder = shown?.kind === 'folder'
  return (
    <AlertDialog open={target !== undefined} onOpenChange={(open) => (open || !isPending) && onOpenChange(open)}>
      <ConfirmContent
        destructive
        busy={isPending}
        title={isFolder ? t(($) => $.delete.folder_title) : t(($) => $.delete.title)}
        description={
          isFolder ? t(($) => $.delete.folder_description, { title }) : t(($) => $.delete.description, { title })
        }
        cancelLabel={t(($) => $.actions.cancel)}
        confirmLabel={t(($) => $.delete.confirm)}
        onConfirm={() => void confirm()}
      />
    </AlertDialog>
  )
}
