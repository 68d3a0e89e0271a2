import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { WorkspaceConnectDialog } from './workspace-connect-dialog.tsx'

/** Shows how to connect another machine to the current workspace. */
export function ConnectRemoteDialog({ onClose }: { onClose: () => void }) {
  const workspaceId = useWorkspaceId()
  const userId = useAuthStore((state) => state.user?.id)
  // The dialog remembers which machines existed when it opened, so it must remount for another workspace or user.
  return <WorkspaceConnectDialog key={`${workspaceId} ${userId}`} {...{ workspaceId, userId, onClose }} />
}
