/*
 * Translates the filters of an issue list into SQL conditions. Each entry of dimensions takes the
 * chosen values and a Viewpoint, and joins the values with OR. Column names come from the code and
 * the alias, while the values are passed as parameters. The smaller conditions, such as isWaiting
 * and assignedTo, are shared by the relations and can be used on their own.
 */
import type { Call } from '../../engine/call.ts'
import { squadsWith } from '../../families/squads.ts'
import { any, type Condition, oneOf, sql } from './condition.ts'

/** The context of a query: the user, the current day, and the alias of the issues table in the SQL. */
export interface Viewpoint {
  call: Call
  /**
   * A day as YYYY-MM-DD. The comparisons of due dates rely on this form, because its text order is
   * the order of the days.
   */
  today: string
  issue: string
}

/** The filter value for "no assignee" and "no project". */
export const none = 'none'

type Dimension = (values: string[], from: Viewpoint) => Condition | undefined

/**
 * Splits a value such as member:ana at its first colon into the type member and the id ana. An id
 * may therefore contain colons itself.
 */
const actors = (values: string[], type: string, id: string): Condition =>
  any(
    values.map((value) => {
      const colon = value.indexOf(':')
      return value === none
        ? sql(`${id} IS NULL`)
        : sql(`${type} = ? AND ${id} = ?`, value.slice(0, colon), value.slice(colon + 1))
    }),
  )

/** The filters of an issue list. An issue matches if it has any of the values. Returns undefined if no value is valid. */
export const dimensions: Record<string, Dimension> = {
  statuses: (values, { issue }) => oneOf(`${issue}.status`, values),
  priorities: (values, { issue }) => oneOf(`${issue}.priority`, values),
  assignees: (values, { issue }) => actors(values, `${issue}.assignee_type`, `${issue}.assignee_id`),
  creators: (values, { issue }) => actors(values, `${issue}.creator_type`, `${issue}.creator_id`),
  // An SQL comparison with a project id never matches null, so "none" needs a condition of its
  // own. The values none and app give "project_id IS NULL" or "project_id = app".
  project_ids: (values, { issue }) =>
    any([
      ...(values.includes(none) ? [sql(`${issue}.project_id IS NULL`)] : []),
      ...(values.some((value) => value !== none)
        ? [
            oneOf(
              `${issue}.project_id`,
              values.filter((value) => value !== none),
            ),
          ]
        : []),
    ]),
  // Issues without a project don't match, whatever the statuses are.
  project_statuses: (values, { issue }) => {
    const matching = oneOf(`document ->> 'status'`, values)
    return sql(
      `${issue}.project_id IN (SELECT id FROM records WHERE kind = 'project' AND ${matching.sql})`,
      ...matching.values,
    )
  },
  label_ids: (values, { issue }) => {
    const matching = oneOf('label_id', values)
    return sql(`${issue}.id IN (SELECT issue_id FROM issue_labels WHERE ${matching.sql})`, ...matching.values)
  },
  relations: (values, from) => {
    // Unknown names drop out. If none is left, the result is undefined instead of any([]), which
    // would be FALSE and match no issue.
    const known = values.flatMap((value) => relations[value]?.(from) ?? [])
    return known.length > 0 ? any(known) : undefined
  },
  due_dates: (values, from) => {
    const known = values.flatMap((value) => dueDate(value, from) ?? [])
    return known.length > 0 ? any(known) : undefined
  },
}

/**
 * A finished issue no longer waits, even if its blocked_count is above zero.
 */
export const isWaiting = (issue: string): Condition =>
  sql(`${issue}.blocked_count > 0 AND ${issue}.status_category NOT IN ('done', 'closed')`)

/** Includes issues that an agent has created on the user's behalf. */
export const createdBy = (issue: string, userId: string): Condition =>
  sql(
    `(${issue}.creator_type = 'member' AND ${issue}.creator_id = ?) OR (${issue}.creator_type <> 'member' AND ${issue}.requester_id = ?)`,
    userId,
    userId,
  )

/**
 * Has no outer parentheses, like other conditions here. Combine it through all, any or not, which
 * add them.
 */
export const assignedTo = (issue: string, type: string, id: string): Condition =>
  sql(`${issue}.assignee_type = ? AND ${issue}.assignee_id = ?`, type, id)

const subscribed = (issue: string, userId: string) =>
  sql(`${issue}.id IN (SELECT issue_id FROM issue_subscribers WHERE user_type = 'member' AND user_id = ?)`, userId)

/** Matches issues that the user follows, or that are assigned to a squad of the user. */
export const involves = ({ call, issue }: Viewpoint, userId: string): Condition =>
  any([
    subscribed(issue, userId),
    ...squadsWith(call.store, call.workspace.id, userId).map(({ id }) => assignedTo(issue, 'squad', id)),
  ])

const relations: Record<string, (from: Viewpoint) => Condition> = {
  blocked: ({ issue }) => isWaiting(issue),
  subscribed: ({ call, issue }) => subscribed(issue, call.userId),
  assigned: ({ call, issue }) => assignedTo(issue, 'member', call.userId),
  created: ({ call, issue }) => createdBy(issue, call.userId),
  // Matches issues assigned to an agent that the user owns or to one of the user's squads.
  my_agents: ({ call, issue }) =>
    any([
      sql(
        `${issue}.assignee_type = 'agent' AND ${issue}.assignee_id IN (SELECT id FROM records WHERE kind = 'agent' AND owner_id = ?)`,
        call.userId,
      ),
      ...squadsWith(call.store, call.workspace.id, call.userId).map(({ id }) => assignedTo(issue, 'squad', id)),
    ]),
}

/**
 * Calculates in UTC, where each day has 86,400,000 milliseconds, so that a change to summer time
 * can't shift the result.
 */
const addDays = (day: string, count: number): string =>
  new Date(Date.parse(`${day}T00:00:00Z`) + count * 86_400_000).toISOString().slice(0, 10)

/** Compares calendar days as text, so that time zones don't matter. */
function dueDate(bucket: string, { issue, today }: Viewpoint): Condition | undefined {
  const due = `${issue}.due_date`
  // The start is included and the end is not.
  const from = (start: string, days: number) => sql(`${due} >= ? AND ${due} < ?`, start, addDays(start, days))
  // getUTCDay starts with Sunday as 0. For Thursday 2026-11-12 it is 4, and (4 + 6) % 7 gives 3
  // days since Monday. Sunday gives 6, so it belongs to the week that began before it.
  const sinceMonday = (new Date(`${today}T00:00:00Z`).getUTCDay() + 6) % 7
  const buckets: Record<string, () => Condition> = {
    none: () => sql(`${due} IS NULL`),
    overdue: () => sql(`${due} < ?`, today),
    today: () => sql(`${due} = ?`, today),
    // For 2026-11-12 this runs from 2026-11-09 up to, but not including, 2026-11-16.
    this_week: () => from(addDays(today, -sinceMonday), 7),
    next_7_days: () => from(today, 7),
  }
  // An unknown bucket gives undefined, which the due_dates filter leaves out.
  return buckets[bucket]?.()
}

export const isRunning = (issue: string): Condition =>
  sql(`${issue}.id IN (SELECT issue_id FROM tasks WHERE status = 'running')`)
/**
 * Tasks without an issue must be excluded. A single null in the list would make NOT IN null for
 * issues that aren't in it, and no issue would count as idle.
 */
export const isIdle = (issue: string): Condition =>
  sql(
    `${issue}.id NOT IN (SELECT issue_id FROM tasks WHERE issue_id IS NOT NULL
     AND status IN ('running', 'queued', 'dispatched', 'waiting_local_directory'))`,
  )

export const inWorkspace = ({ call, issue }: Viewpoint): Condition =>
  sql(`${issue}.workspace_id = ?`, call.workspace.id)
