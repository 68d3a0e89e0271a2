import type { Store } from '../engine/store.ts'

/** `issue_id` waits for `blocker_id`, because a user has added it or because it has an earlier stage under the same parent. */
export interface Edge {
  issue_id: string
  blocker_id: string
  via: 'manual' | 'stage'
}

const edges = (end: 'issue_id' | 'blocker_id') => `
  SELECT issue_id, blocker_id, 'manual' AS via FROM issue_blockers WHERE ${end} IN (SELECT value FROM json_each(?1))
  UNION ALL
  SELECT later.id, earlier.id, 'stage' FROM issues later
  JOIN issues earlier ON earlier.parent_issue_id = later.parent_issue_id AND earlier.stage < later.stage
  WHERE ${end === 'issue_id' ? 'later' : 'earlier'}.id IN (SELECT value FROM json_each(?1))`
const blockersOf = edges('issue_id')
const waitingFor = edges('blocker_id')

export const edgesInto = (store: Store, ids: string[]): Edge[] => store.db.all<Edge>(blockersOf, [JSON.stringify(ids)])
export const edgesOutOf = (store: Store, ids: string[]): Edge[] => store.db.all<Edge>(waitingFor, [JSON.stringify(ids)])

/** Returns the number of unfinished blockers for each issue. */
export function blockedCounts(store: Store, ids: string[]): Map<string, number> {
  const rows = store.db.all<{ issue_id: string; count: number }>(
    `SELECT issue_id, count(DISTINCT blocker_id) AS count FROM (${blockersOf})
     JOIN issues blocker ON blocker.id = blocker_id AND blocker.status_category NOT IN ('done', 'closed')
     GROUP BY issue_id`,
    [JSON.stringify(ids)],
  )
  return new Map(rows.map(({ issue_id, count }) => [issue_id, count]))
}

/** Whether an issue waits for another one, directly or indirectly. */
export function waitsFor(store: Store, id: string, other: string): boolean {
  const seen = new Set([id])
  let next = [id]
  while (next.length > 0 && !seen.has(other)) {
    next = edgesInto(store, next)
      .map(({ blocker_id }) => blocker_id)
      .filter((blocker) => !seen.has(blocker))
    for (const blocker of next) seen.add(blocker)
  }
  return seen.has(other)
}
