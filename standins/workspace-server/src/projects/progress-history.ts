import type { ProjectProgressDetail } from '@quorvel/core/api/endpoints/projects.ts'
import type { Store } from '../engine/store.ts'
import { progressOf, type StoredProject } from './projects.ts'

const DAY = 86_400_000
const SHOWN_DAYS = 60
/** The forecast uses the average speed of this period. */
const PACE_DAYS = 14

interface Counts {
  scope: number
  completed: number
  started: number
}

/** Returns the number of issues in scope, completed and started for each day. Reads the issues' changes only once. */
export function progressHistory(store: Store, project: StoredProject): ProjectProgressDetail['history'] {
  const now = Date.parse(store.now())
  const first = Math.max(Date.parse(project.created_at), now - SHOWN_DAYS * DAY)
  const past = Math.floor((now - first) / DAY)
  const days = Array.from({ length: past + 1 }, (_, index) =>
    new Date(now - (past - index) * DAY).toISOString().slice(0, 10),
  )
  const changes = days.map((): Counts => ({ scope: 0, completed: 0, started: 0 }))
  const categories = new Map(
    store.db
      .all<{ key: string; category: string }>(
        `SELECT document ->> 'key' AS key, document ->> 'category' AS category FROM records
         WHERE kind = 'issue_status' AND workspace_id = ?`,
        [project.workspace_id],
      )
      .map(({ key, category }) => [key, category]),
  )
  const count = (time: string, status: string, by: 1 | -1) => {
    const day = time.slice(0, 10)
    const at = changes[day < days[0]! ? 0 : days.indexOf(day)]
    const category = categories.get(status)
    if (!at || category === 'closed') return
    at.scope += by
    if (category === 'done') at.completed += by
    if (category === 'started') at.started += by
  }
  const moves = store.db.all<{ issue_id: string; before: string; after: string; created_at: string }>(
    `SELECT issue_id, details ->> 'from' AS before, details ->> 'to' AS after, activities.created_at
     FROM issues JOIN activities ON issue_id = issues.id AND action = 'status_changed'
     WHERE project_id = ? ORDER BY activities.created_at, activities.rowid`,
    [project.id],
  )
  const firstStatus = new Map(moves.toReversed().map(({ issue_id, before }) => [issue_id, before]))
  const issues = store.db.all<{ id: string; status: string; created_at: string }>(
    'SELECT id, status, created_at FROM issues WHERE project_id = ?',
    [project.id],
  )
  for (const { id, status, created_at } of issues) count(created_at, firstStatus.get(id) ?? status, 1)
  for (const { before, after, created_at } of moves) {
    count(created_at, before, -1)
    count(created_at, after, 1)
  }

  const total: Counts = { scope: 0, completed: 0, started: 0 }
  const history = changes.map((change, index) => {
    for (const field of ['scope', 'completed', 'started'] as const) total[field] += change[field]
    return { date: days[index]!, ...total }
  })
  // The history of issues from other projects is incomplete, so today's numbers are counted directly.
  const { scope, completed, started } = progressOf(store, project.id)
  return [...history.slice(0, -1), { date: days.at(-1)!, scope, completed, started }]
}

export function forecastOf(history: ProjectProgressDetail['history'], now: number): ProjectProgressDetail['forecast'] {
  const [today, lately] = [history.at(-1), history.at(-1 - PACE_DAYS) ?? history[0]]
  if (!today || !lately) return null
  const pace = (today.completed - lately.completed) / Math.max(1, Math.min(PACE_DAYS, history.length - 1))
  const left = today.scope - today.completed
  if (pace <= 0 || left <= 0) return null
  return { completion_date: new Date(now + Math.ceil(left / pace) * DAY).toISOString().slice(0, 10) }
}
