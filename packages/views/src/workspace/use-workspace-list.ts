import { useQuery } from '@tanstack/react-query'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'

const noWorkspaces: Workspace[] = []

/** The user's workspaces. An empty list is an answer: `ready` tells it from one that has not arrived. */
export function useWorkspaceList({ enabled = true }: { enabled?: boolean } = {}) {
  const { data, errorUpdateCount, isFetching, refetch } = useQuery({ ...workspaceListOptions(), enabled })
  const ready = data !== undefined
  return {
    workspaces: data ?? noWorkspaces,
    ready,
    /** The first load failed, also while it is tried again. A later failure leaves the list as it was. */
    unavailable: enabled && !ready && errorUpdateCount > 0,
    isFetching,
    refetch,
  }
}
