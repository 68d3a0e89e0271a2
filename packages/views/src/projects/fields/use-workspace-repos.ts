import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { useMemo } from 'react'

export interface WorkspaceRepo {
  url: string
  description?: string
}

/** Returns the repositories from the workspace's settings. */
export function useWorkspaceRepos(): WorkspaceRepo[] {
  const repos = useCurrentWorkspace()?.repos
  return useMemo(
    () =>
      (repos ?? []).map(({ url, description }) => ({
        url,
        ...(typeof description === 'string' && { description }),
      })),
    [repos],
  )
}
