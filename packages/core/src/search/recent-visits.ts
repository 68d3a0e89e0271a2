/*
 * Keeps a persisted list of recent visits for each workspace. A new visit goes through addVisit
 * together with the workspace's old list, and the outcome replaces that list. Stored lists pass
 * through readVisits before they enter the state, and selectRecentVisits reads the list of one
 * workspace.
 */
import { addVisit, readVisits, type Visit } from '../lib/visits.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { createWorkspaceStore } from '../platform/workspace-store.ts'

const VISITED_TYPES = ['project', 'agent', 'autopilot'] as const
export type VisitedType = (typeof VISITED_TYPES)[number]

interface RecentVisit extends Visit {
  type: VisitedType
}

interface RecentVisitsState {
  /** Latest visit first. */
  byWorkspace: Partial<Record<string, readonly RecentVisit[]>>
  recordVisit: (ws: string, visited: Pick<RecentVisit, 'type' | 'id'>) => void
}

/**
 * One shared array, so that the selector returns the same reference each time for a workspace
 * without visits. A new array each time would look like a change to subscribers.
 */
const none: readonly RecentVisit[] = []

/** Recently opened projects, agents and autopilots. Issues have their own store. */
export const useRecentVisitsStore = createWorkspaceStore<
  RecentVisitsState,
  Pick<Partial<RecentVisitsState>, 'byWorkspace'>
>(
  (set) => ({
    byWorkspace: {},
    recordVisit(ws, { type, id }) {
      // The workspace may have changed since the page was rendered, and the store only contains the current one.
      if (ws !== getCurrentWsId()) return
      set(({ byWorkspace }) => {
        const visit = { type, id, visitedAt: Date.now() }
        // Compares the type as well, so a project and an agent with equal ids remain separate
        // visits.
        const isSame = (one: RecentVisit, other: RecentVisit) => one.type === other.type && one.id === other.id
        return { byWorkspace: { ...byWorkspace, [ws]: addVisit(byWorkspace[ws] ?? none, visit, isSame) } }
      })
    },
  }),
  {
    name: 'quorvel_recent_visits',
    partialize: ({ byWorkspace }) => ({ byWorkspace }),
    // The initial state supplies recordVisit, which isn't stored.
    merge: ({ byWorkspace }, initial) => ({
      ...initial,
      byWorkspace: readVisits<RecentVisit>(byWorkspace, ({ type }) => VISITED_TYPES.includes(type)),
    }),
  },
)

export const selectRecentVisits =
  (ws: string) =>
  ({ byWorkspace }: RecentVisitsState): readonly RecentVisit[] =>
    byWorkspace[ws] ?? none
