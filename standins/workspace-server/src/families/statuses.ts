/*
 * Keeps the issue statuses of a workspace, both the built-in ones and those that people add. New
 * statuses get their key and position from placeOf, whether they come through the table's create
 * route or through statusNamed. Issues refer to a status by its key, so keys are unique within a
 * workspace and a status in use can't be archived. Reading sorts by category first and position
 * second, and reordering rewrites positions within one category.
 */
import type { IssueStatus, IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import type { Call } from '../engine/call.ts'
import { colour, list, oneOf, optional, readFields, text, textIn } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import { forAdmins, inWorkspace } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { table } from '../engine/table.ts'
import { insert, tell, type Writer } from '../engine/write.ts'

export type Status = Omit<IssueStatus, 'archived_at'> & Stored & { workspace_id: string }

/**
 * The order counts: catalogOf sorts by the index in this array. It also lists the values that the
 * routes accept.
 */
export const categories: IssueStatusCategory[] = ['unstarted', 'started', 'done', 'closed']

/**
 * The order within a category is the order in which these statuses first appear.
 */
const builtIn: [key: string, name: string, category: IssueStatusCategory][] = [
  ['backlog', 'Backlog', 'unstarted'],
  ['todo', 'Todo', 'unstarted'],
  ['in_progress', 'In progress', 'started'],
  ['in_review', 'In review', 'started'],
  ['blocked', 'Blocked', 'started'],
  ['done', 'Done', 'done'],
  ['cancelled', 'Cancelled', 'closed'],
]

export const statuses = records<Status>('issue_status', 'status')

/**
 * Positions run on across categories: Backlog gets 1, In progress 3 and Cancelled 7. That is
 * enough, because positions are compared just between statuses of one category.
 */
export function createBuiltInStatuses(by: Writer, workspaceId: string): void {
  for (const [index, [key, name, category]] of builtIn.entries())
    insert<Status>(by, statuses, {
      workspace_id: workspaceId,
      key,
      name,
      category,
      is_system: true,
      position: index + 1,
    })
}

/** Returns all statuses, sorted by category and position. */
export const catalogOf = (store: Store, workspaceId: string): Status[] =>
  statuses
    .list(store, { workspaceId })
    .toSorted(
      (one, other) =>
        categories.indexOf(one.category) - categories.indexOf(other.category) || one.position - other.position,
    )

export function statusOf(store: Store, workspaceId: string, key: string): Status {
  // Doesn't narrow the list to unarchived statuses, so the key of an archived one still resolves.
  const found = statuses.list(store, { workspaceId }).find((status) => status.key === key)
  return found ?? refuse(422, `This workspace has no status "${key}".`, { code: 'unknown_status' })
}

/** Returns the key and position for a new status. */
function placeOf(store: Store, workspaceId: string, name: string, category: IssueStatusCategory) {
  const all = statuses.list(store, { workspaceId })
  // "In Progress!" becomes "in_progress_" and then "in_progress". A name without Latin letters or
  // digits shrinks to nothing and falls back to "status".
  const word = name
    .toLowerCase()
    .replaceAll(/[^a-z\d]+/g, '_')
    .replaceAll(/^_|_$/g, '')
  const base = word || 'status'
  let key = base
  // Counts up until the key is free. With "in_progress" taken the next key is "in_progress_2",
  // then "in_progress_3".
  for (let count = 2; all.some((other) => other.key === key); count += 1) key = `${base}_${count}`
  // The 0 gives the first status of an empty category position 1; without it the maximum of
  // nothing would be -Infinity. With 3, 4 and 5 taken, the new one gets 6.
  const last = Math.max(0, ...all.filter((other) => other.category === category).map(({ position }) => position))
  return { key, is_system: false, position: last + 1 }
}

/** Returns the status with this name, or creates it. Used when a workflow is saved with new statuses. */
export function statusNamed(call: Call, name: string, category: IssueStatusCategory): Status {
  const { store, workspace } = call
  // Names are compared without regard to case, and archived statuses don't count. A match is
  // returned even if its category differs from the one asked for.
  const known = statuses
    .list(store, { workspaceId: workspace.id, archived: false })
    .find((status) => status.name.toLowerCase() === name.toLowerCase())
  if (known) return known
  const status = { workspace_id: workspace.id, name, category, ...placeOf(store, workspace.id, name, category) }
  return insert<Status>(call, statuses, status, () => [{ type: 'issue_status:changed', payload: {} }])
}

/**
 * Doesn't define a read route, because the list is answered below together with its total.
 */
const described = table<Status>({
  kind: 'issue_status',
  noun: 'status',
  path: '/api/issue-statuses',
  fields: {
    name: text(1, 64),
    description: optional(text(0, 500)),
    category: oneOf(...categories),
    color: optional(colour),
    icon: optional(oneOf('', 'dotted', 'circle', 'half', 'three_quarters', 'check', 'slash', 'cross')),
  },
  // The key is derived from the name once, on creation. Renaming a status therefore leaves its
  // key, and the issues that refer to it, alone.
  given: ({ store, workspace, body }) =>
    placeOf(store, workspace.id, textIn(body, 'name'), body['category'] as IssueStatusCategory),
  unique: ['name'],
  write: 'admin',
  event: 'issue_status:changed',
  only: ['create', 'patch', 'archive'],
  check({ store, workspace }, next, held) {
    // There is no held status on creation, so this applies to later writes. Issue rows carry a
    // status_category of their own, which nothing here would update.
    if (held && next.category !== held.category)
      refuse(422, 'A status stays in its category. Create another one instead.', { code: 'category_fixed' })
    // The rules below concern archiving, so a status that stays active is done here.
    if (!next.archived_at) return
    if (next.is_system) refuse(422, 'Built-in statuses stay.', { code: 'built_in_status' })
    const { used } = store.db.get<{ used: number }>(
      'SELECT count(*) AS used FROM issues WHERE workspace_id = ? AND status = ?',
      [workspace.id, next.key],
    ) ?? { used: 0 }
    if (used > 0)
      refuse(409, `${used} ${used === 1 ? 'issue has' : 'issues have'} this status. Move them first.`, {
        code: 'issue_status_in_use',
        issue_count: used,
      })
  },
})

export const statusRoutes = [
  ...described.routes,
  inWorkspace('GET /api/issue-statuses', ({ store, workspace }) => answer(store, workspace.id)),
  forAdmins('PATCH /api/issue-statuses/reorder', (call) => {
    const { store, workspace, body } = call
    const { category, ids } = readFields({ category: oneOf(...categories), ids: list(text(1)) }, body, true) as {
      category: IssueStatusCategory
      ids: string[]
    }
    // Comparing and writing happen in one commit, so the list that was checked is the list that
    // gets its new positions.
    store.commit(() => {
      const own = catalogOf(store, workspace.id).filter((status) => status.category === category)
      // Built-in statuses take part just when the body sets include_system to true. Otherwise they
      // keep their positions and must not appear in ids.
      const movable = own.filter(
        (status) => !status.archived_at && (body['include_system'] === true || !status.is_system),
      )
      // Both tests are needed to make ids an exact reordering. For a and b, the ids [a, b, b] fail
      // on length, and [a, a] fails because b is missing.
      if (ids.length !== movable.length || movable.some(({ id }) => !ids.includes(id)))
        refuse(409, 'The statuses have changed meanwhile. Look at the list again.', { code: 'stale_order' })
      for (const status of movable)
        statuses.update(
          store,
          { ...status, position: ids.indexOf(status.id) + 1, revision: status.revision + 1 },
          status,
        )
      // Announces the new order once, after the loop, rather than once per status.
      tell(call, [{ type: 'issue_status:changed', payload: {} }])
    })
    return answer(store, workspace.id)
  }),
]

function answer(store: Store, workspaceId: string) {
  const all = catalogOf(store, workspaceId)
  return { statuses: all, total: all.length }
}
