/*
 * One dialog for both creating and renaming a folder, where the presence of `folder` decides
 * which. `RenameDialog` collects the name and calls `save`, which sends the request and answers
 * whether it worked. After creating a folder, `save` can also start moving a project into it.
 */
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Folder } from '@quorvel/core/types/project.ts'
import { RenameDialog } from '@quorvel/views/modals/rename-dialog.tsx'
import { useFailureToast } from '@quorvel/views/platform/use-failure-toast.ts'
import { onlineManager } from '@tanstack/react-query'
import { toast } from 'sonner'
import { useCreateFolder, useFileProject, useRenameFolder } from './folder-data.ts'
import { useFoldersT } from './use-folders-t.ts'

const NAME_MAX_LENGTH = 64

interface FolderNameDialogProps {
  /** The folder to rename. If it is absent, a new one is created. */
  folder?: Folder
  /** A project to move to the new folder. */
  fileProjectId?: string
  onClose: () => void
}

export default function FolderNameDialog({ folder, fileProjectId, onClose }: FolderNameDialogProps) {
  const t = useFoldersT()
  const showFailure = useFailureToast()
  const ws = useWorkspaceId()
  const { mutateAsync: create } = useCreateFolder(ws)
  const { mutateAsync: rename } = useRenameFolder(ws)
  // `mutate` returns no promise, so nothing here handles a failed move. `useFileProject` reports
  // it itself.
  const { mutate: file } = useFileProject(ws)

  // Resolves to false on failure instead of rejecting, after showing the error. The dialog then
  // stays open with the typed name, so the user can try again.
  const save = async (name: string): Promise<boolean> => {
    const failure = t(($) => $.toast_failed)
    // While offline, the request would be paused and the dialog would stay open.
    if (!onlineManager.isOnline()) {
      toast.error(failure)
      return false
    }
    try {
      if (folder) await rename({ id: folder.id, name })
      else {
        const { id } = await create(name)
        // Needs the id from the response, so it can't start earlier. A failed move doesn't make
        // `save` return false, because the folder exists by then and a second attempt would create
        // another one.
        if (fileProjectId) file({ projectId: fileProjectId, folderId: id })
        toast.success(t(($) => $.toast_created))
      }
      return true
    } catch (error) {
      showFailure(error, failure)
      return false
    }
  }
  const submit = folder ? t(($) => $.rename_submit) : t(($) => $.create_submit)
  return (
    <RenameDialog
      open
      onClose={onClose}
      onOpenChangeComplete={() => {}}
      seed={folder?.name ?? ''}
      title={folder ? t(($) => $.rename_title) : t(($) => $.create_title)}
      label={t(($) => $.name_placeholder)}
      placeholder={t(($) => $.name_placeholder)}
      maxLength={NAME_MAX_LENGTH}
      submit={submit}
      saving={submit}
      required={t(($) => $.name_required)}
      disabled={false}
      onRename={save}
    />
  )
}
