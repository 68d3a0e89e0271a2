import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useRecentContextStore } from '../chat/recent-context-store.ts'
import { byCodeUnits } from '../lib/by-code-units.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'

/**
 * Sorts workspaces for the sidebar. Pinned ones come first, beginning with the latest pin. The others are sorted by
 * age.
 */
export const sortWorkspaces = (workspaces: readonly Workspace[]): Workspace[] =>
  workspaces.toSorted((a, b) =>
    a.pinned_at || b.pinned_at
      ? byCodeUnits(b.pinned_at ?? '', a.pinned_at ?? '')
      : byCodeUnits(a.created_at, b.created_at),
  )

/** The signed-in user's workspaces in display order. */
export const workspaceListOptions = () =>
  queryOptions({
    queryKey: workspaceKeys.list(),
    queryFn: async () => {
      const workspaces = await api.listWorkspaces()
      // Removes workspaces to which the user has lost access. This happens here, because access can be lost in many
      // ways, even while the application is closed.
      useRecentContextStore.getState().pruneWorkspaces(workspaces.map(({ id }) => id))
      return sortWorkspaces(workspaces)
    },
  })
