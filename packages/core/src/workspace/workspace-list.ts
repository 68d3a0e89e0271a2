import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useRecentContextStore } from '../chat/recent-context-store.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'

const compareText = (a = '', b = '') => (a < b ? -1 : a > b ? 1 : 0)

/** Pinned workspaces first, the latest pin on top. The others are sorted by age. */
export const sortWorkspaces = (workspaces: readonly Workspace[]): Workspace[] =>
  workspaces.toSorted((a, b) =>
    a.pinned_at || b.pinned_at
      ? compareText(b.pinned_at ?? '', a.pinned_at ?? '')
      : compareText(a.created_at, b.created_at),
  )

/** The signed-in user's workspaces in display order. */
export const workspaceListOptions = () =>
  queryOptions({
    queryKey: workspaceKeys.list(),
    queryFn: async () => {
      const workspaces = await api.listWorkspaces()
      // Done here, because access to a workspace can be lost in many ways, even while the application is closed.
      useRecentContextStore.getState().pruneWorkspaces(workspaces.map(({ id }) => id))
      return sortWorkspaces(workspaces)
    },
  })
