import { createWorkspaceStore } from '../platform/workspace-store.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { isRecord } from '../lib/is-record.ts'

export interface RecentIssue {
  id: string
  /** Milliseconds since the epoch. */
  visitedAt: number
}

interface RecentIssuesState {
  /** The last visit first. */
  byWorkspace: Partial<Record<string, readonly RecentIssue[]>>
  recordVisit: (ws: string, issueId: string) => void
  forgetIssue: (ws: string, issueId: string) => void
}

const MOST_KEPT = 20
const none: readonly RecentIssue[] = []

const isRecentIssue = (value: unknown): value is RecentIssue =>
  isRecord(value) && typeof value['id'] === 'string' && typeof value['visitedAt'] === 'number'

const readVisits = (stored: unknown): RecentIssuesState['byWorkspace'] =>
  Object.fromEntries(
    Object.entries(isRecord(stored) ? stored : {}).map(([ws, visits]) => [
      ws,
      Array.isArray(visits) ? visits.filter(isRecentIssue).slice(0, MOST_KEPT) : none,
    ]),
  )

/** The issues that somebody has opened last, which search and menus offer first. */
export const useRecentIssuesStore = createWorkspaceStore<
  RecentIssuesState,
  Pick<Partial<RecentIssuesState>, 'byWorkspace'>
>(
  (set) => ({
    byWorkspace: {},
    recordVisit(ws, issueId) {
      // An issue can be made while the page moves on. Its visit must not be stored with those of the next workspace.
      if (ws !== getCurrentWsId()) return
      set(({ byWorkspace }) => {
        const others = (byWorkspace[ws] ?? none).filter(({ id }) => id !== issueId)
        const visits = [{ id: issueId, visitedAt: Date.now() }, ...others].slice(0, MOST_KEPT)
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
  ({ byWorkspace }: RecentIssuesState): readonly RecentIssue[] =>
    byWorkspace[ws] ?? none
