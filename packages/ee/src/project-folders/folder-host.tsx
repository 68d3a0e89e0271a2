import { refresh } from '@quorvel/core/cache/entries.ts'
import { lazyDialog } from '@quorvel/ui/lib/lazy-dialog.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useWSEvent, useWSReconnect } from '@quorvel/core/realtime/ws-context.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useFolderDialogStore } from './folder-dialog-store.ts'
import { folderKeys } from './folder-data.ts'

const FolderNameDialog = lazyDialog(() => import('./folder-name-dialog.tsx'))
const DeleteFolderDialog = lazyDialog(() => import('./delete-folder-dialog.tsx'))

/**
 * Events that can change the list of folders and their projects. For example, a project that becomes private is removed
 * from other members' lists.
 */
const REFRESH_EVENTS = ['project_folder:changed', 'project:created', 'project:updated', 'project:deleted']

function RefreshOn({ event, onEvent }: { event: string; onEvent: () => void }) {
  useWSEvent(event, onEvent)
  return null
}

/**
 * Renders the folder dialogs, and refetches the folder list on events, because the application's realtime handlers
 * don't include it.
 */
export function FolderHost() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const { dialog, close } = useFolderDialogStore((state) => state)
  const refreshFolders = () => refresh(client, folderKeys.list(ws))
  useWSReconnect(refreshFolders)
  return (
    <>
      {REFRESH_EVENTS.map((event) => (
        <RefreshOn key={event} event={event} onEvent={refreshFolders} />
      ))}
      {dialog?.kind === 'delete' && (
        <DeleteFolderDialog key={dialog.folder.id} folder={dialog.folder} onClose={close} />
      )}
      {dialog?.kind === 'rename' && <FolderNameDialog key={dialog.folder.id} folder={dialog.folder} onClose={close} />}
      {dialog?.kind === 'create' && <FolderNameDialog fileProjectId={dialog.fileProjectId} onClose={close} />}
    </>
  )
}
