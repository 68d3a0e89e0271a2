import { useWorkspacePresencePrefetch } from '@quorvel/core/agents/use-presence-prefetch.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'

/** Stands once in each window that shows a workspace. */
export function WorkspacePresencePrefetch() {
  useWorkspacePresencePrefetch(useWorkspaceId())
  return null
}
