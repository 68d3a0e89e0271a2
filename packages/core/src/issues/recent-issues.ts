import { createWorkspaceStore } from '../platform/workspace-store.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { addVisit, readVisits, type Visit } from '../lib/visits.ts'

interface RecentIssuesState {
  /** Latest visit first. */
  byWorkspace: Partial<Record<string, readonly Visit[]>>
  recordVisit: (ws: string, issueId: string) => void
  forgetIssue: (ws: string, issueId: string) => void
}

const none: readonly Visit[] = []

/** Recently opened issues, which search and menus list first. */
export const useRecentIssuesStore = createWorkspaceStore<
  RecentIssuesState,
  Pick<Partial<RecentIssuesState>, 'byWorkspace'>
>(
  (set) => ({
    byWorkspace: {},
    recordVisit(ws, issueId) {
      // The workspace may have changed since the issue was created. Its visit must not be stored with those of the new
      // workspace.
      if (ws !== getCurrentWsId()) return
      const visit = { id: issueId, visitedAt: Date.now() }
      set(({ byWorkspace }) => {
        const visits = addVisit(byWorkspace[ws] ?? none, visit, (one, other) => one.id === other.id)
        return { byWorkspace: { ...byWorkspace, [ws]: visits } }
      })
    },
    forgetIssue: (ws, issueId) =>
      set((state) => {
        const held = state.byWorkspace[ws] ?? none
        const left = held.filter(({ id }) => id !== issueId)
        return left.length === held.length ? state : { byWorkspace: { ...state.byWorkspace, [ws]: left } }
      }),
  }),
  {
    name: 'quorvel_recent_issues',
    partialize: ({ byWorkspace }) => ({ byWorkspace }),
    merge: ({ byWorkspace }, initial) => ({ ...initial, byWorkspace: readVisits(byWorkspace) }),
  },
)

export const selectRecentIssues =
  (ws: string) =>
  ({ byWorkspace }: RecentIssuesState): readonly Visit[] =>
    byWorkspace[ws] ?? none
