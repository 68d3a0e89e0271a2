import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { WorkspaceConnectDialog } from './workspace-connect-dialog.tsx'

/** Connects another machine to the workspace that the window shows. */
export function ConnectRemoteDialog({ onClose }: { onClose: () => void }) {
  const workspaceId = useWorkspaceId()
  const userId = useAuthStore((state) => state.user?.id)
  // The dialog remembers which machines were there when it opened; for another workspace or person it starts over.
  return <WorkspaceConnectDialog key={`${workspaceId} ${userId}`} {...{ workspaceId, userId, onClose }} />
}
