import { useWorkspacePresencePrefetch } from '@quorvel/core/agents/use-presence-prefetch.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'

/** Loads the data for the status of all agents in the workspace. Render it once in each window. */
export function WorkspacePresencePrefetch() {
  useWorkspacePresencePrefetch(useWorkspaceId())
  return null
}
