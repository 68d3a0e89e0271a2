/*
 * Supplies the menu of a folder in the sidebar and the item that adds a folder. Renaming, deleting
 * and creating aren't done here: the items put a description of the dialog into the shared folder
 * dialog store, and `FolderHost` renders it. A new project instead opens the general modal for
 * creating projects, which receives the folder's id.
 */
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Folder } from '@quorvel/core/types/project.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { CollectionRowMenu } from '@quorvel/views/layout/collection-list/collection-row-menu.tsx'
import { useModalStore } from '@quorvel/views/modals/modal-store.ts'
import { FolderPlus, Pencil, Plus, Trash2 } from 'lucide-react'
import { useFolderDialogStore } from './folder-dialog-store.ts'
import { useFoldersT } from './use-folders-t.ts'
import { useProjectFoldersState } from './use-project-folders-state.ts'

/** The menu of a folder's row in the sidebar. */
export function FolderMenu({ folder }: { folder: Folder }) {
  const t = useFoldersT()
  // Decides only about the item for new projects and its separator. Renaming and deleting don't
  // depend on it.
  const { canFile } = useProjectFoldersState(useWorkspaceId())
  // Selecting just this function, which stays the same, means that opening or closing a dialog
  // doesn't render the menu of each folder again.
  const openDialog = useFolderDialogStore((state) => state.openDialog)
  return (
    <CollectionRowMenu label={t(($) => $.folder_actions, { name: folder.name })} triggerHidden>
      {canFile && (
        <>
          <DropdownMenuItem onClick={() => useModalStore.getState().open('create-project', { folderId: folder.id })}>
            <Plus />
            {t(($) => $.new_project)}
          </DropdownMenuItem>
          <DropdownMenuSeparator />
        </>
      )}
      <DropdownMenuItem onClick={() => openDialog({ kind: 'rename', folder })}>
        <Pencil />
        {t(($) => $.rename)}
      </DropdownMenuItem>
      <DropdownMenuItem variant="destructive" onClick={() => openDialog({ kind: 'delete', folder })}>
        <Trash2 />
        {t(($) => $.delete)}
      </DropdownMenuItem>
    </CollectionRowMenu>
  )
}

/** An item in the menu for adding projects to the sidebar. */
export function AddMenuItems() {
  // No `fileProjectId` is passed, so the new folder starts without a project.
  const t = useFoldersT()
  return (
    <DropdownMenuItem onClick={() => useFolderDialogStore.getState().openDialog({ kind: 'create' })}>
      <FolderPlus />
      {t(($) => $.new_folder)}
    </DropdownMenuItem>
  )
}
