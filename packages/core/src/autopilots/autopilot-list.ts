import type { Autopilot } from '../api/endpoints/autopilots.ts'
import { passesFilter } from '../collections/passes-filter.ts'
import { actorValue } from '../issues/filters/actor-value.ts'
import { timeOf } from '../lib/time-of.ts'
import type { ActorType } from '../types/actor.ts'
import type { AutopilotFilters, AutopilotScope, AutopilotSortField } from './autopilot-view-store.ts'

/** An actor as one string, as stored in filters. */
export const actorFilterValue = (type: ActorType, id: string): string => actorValue({ type, id })

export const assigneeKey = ({ assignee_type, assignee_id }: Autopilot): string =>
  actorFilterValue(assignee_type, assignee_id)
export const creatorKey = ({ created_by_type, created_by_id }: Autopilot): string =>
  actorFilterValue(created_by_type, created_by_id)

/** Counts the autopilots in each scope. An unknown status from a newer server counts as active. */
export function countAutopilotScopes(autopilots: readonly Autopilot[]): Record<AutopilotScope, number> {
  const shown = autopilots.filter(({ status }) => status !== 'archived')
  const paused = shown.filter(({ status }) => status === 'paused').length
  return { all: shown.length, active: shown.length - paused, paused }
}

/** Returns the autopilots in a scope. No scope contains archived ones. */
export const autopilotsInScope = (autopilots: readonly Autopilot[], scope: AutopilotScope): Autopilot[] =>
  autopilots.filter(({ status }) => (scope === 'all' ? status !== 'archived' : status === scope))

export const filterAutopilots = (rows: readonly Autopilot[], filters: AutopilotFilters): Autopilot[] =>
  rows.filter(
    (row) =>
      passesFilter(filters.assignees, assigneeKey(row)) &&
      passesFilter(filters.modes, row.execution_mode) &&
      passesFilter(filters.triggerKinds, ...row.trigger_kinds) &&
      passesFilter(filters.creators, creatorKey(row)),
  )

export function sortAutopilots(
  rows: readonly Autopilot[],
  field: AutopilotSortField,
  direction: 'asc' | 'desc',
): Autopilot[] {
  const factor = direction === 'asc' ? 1 : -1
  const byTitle = (one: Autopilot, other: Autopilot) => one.title.localeCompare(other.title)
  const orders: Record<AutopilotSortField, (one: Autopilot, other: Autopilot) => number> = {
    name: (one, other) => factor * byTitle(one, other),
    created: (one, other) => factor * (timeOf(one.created_at) - timeOf(other.created_at)),
    lastRun: (one, other) => factor * (timeOf(one.last_run_at) - timeOf(other.last_run_at)) || byTitle(one, other),
    // Autopilots without a next run are always last, whatever the direction.
    nextRun: (one, other) => {
      const [mine, theirs] = [timeOf(one.next_run_at), timeOf(other.next_run_at)]
      if (mine === 0 || theirs === 0) return mine === theirs ? byTitle(one, other) : mine === 0 ? 1 : -1
      return factor * (mine - theirs)
    },
  }
  return rows.toSorted(orders[field] ?? orders.lastRun)
}
