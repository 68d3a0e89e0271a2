import { useQuery } from '@tanstack/react-query'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'

const noWorkspaces: Workspace[] = []

/** The user's workspaces. `ready` tells an empty list from one that has not loaded yet. */
export function useWorkspaceList({ enabled = true }: { enabled?: boolean } = {}) {
  const { data, errorUpdateCount, isFetching, refetch } = useQuery({
    ...workspaceListOptions(),
    enabled,
  })
  const ready = data !== undefined
  return {
    workspaces: data ?? noWorkspaces,
    ready,
    /** The first load failed, and no list has arrived since. A failed refetch keeps the old list and doesn't count. */
    unavailable: enabled && !ready && errorUpdateCount > 0,
    isFetching,
    refetch,
  }
}
