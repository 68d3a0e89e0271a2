import { useDeleteDoc, useDeleteDocFolder } from '@quorvel/core/docs/doc-mutations.ts'
import type { DocTreeItem } from '@quorvel/core/docs/doc-tree.ts'
import { dropUnsentDocTexts } from '@quorvel/core/docs/unsent-doc-texts.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Confirm } from '../../modals/confirm.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'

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
  const { mutateAsync: deleteDoc } = useDeleteDoc()
  const { mutateAsync: deleteFolder } = useDeleteDocFolder()
  const title = target?.item.title || t(($) => $.untitled)
  const isFolder = target?.kind === 'folder'
  return (
    <Confirm
      open={target !== undefined}
      onOpenChange={onOpenChange}
      title={isFolder ? t(($) => $.delete.folder_title) : t(($) => $.delete.title)}
      description={
        isFolder ? t(($) => $.delete.folder_description, { title }) : t(($) => $.delete.description, { title })
      }
      cancelLabel={t(($) => $.actions.cancel)}
      confirmLabel={t(($) => $.delete.confirm)}
      destructive
      failure={t(($) => $.errors.delete)}
      onConfirm={async () => {
        if (!target) return
        const { id } = target.item
        const isOpenPage = isFolder
          ? pathname === paths.docFolder(id)
          : `${pathname}/`.startsWith(`${paths.docDetail(id)}/`)
        if (isFolder) await deleteFolder(id)
        else {
          await deleteDoc(id)
          dropUnsentDocTexts(ws, id)
        }
        if (isOpenPage) push(paths.docs())
      }}
    />
  )
}
