import { shallow } from 'zustand/shallow'
import type { SortDirection } from '../collections/create-collection-view-store.ts'
import { passesFilter } from '../collections/passes-filter.ts'
import type { NameMatch } from '../lib/pinyin.ts'
import { timeOf } from '../lib/time-of.ts'
import type { Agent, AgentRunCount } from '../types/agent.ts'
import type { AgentRuntime } from '../types/runtime.ts'
import type { Member } from '../types/workspace.ts'
import { effectiveAccessScope } from './access-scope.ts'
import type { ActivityMap, AgentActivity } from './activity.ts'
import type { AgentListFilters, AgentScope, AgentSortField } from './agents-view-store.ts'
import type { AgentPresenceDetail, PresenceMap } from './presence.ts'

/** An agent with everything that the list shows of it. */
export interface AgentListRow {
  agent: Agent
  runtime: AgentRuntime | undefined
  presence: AgentPresenceDetail | undefined
  /** The number of runs in the last 30 days. */
  runCount: number
  /** Whole days since its last run. Undefined if there was none in 30 days. */
  lastActiveDays: number | undefined
  owner: Member | undefined
  isOwnedByMe: boolean
  canManage: boolean
}

/** Whole days since the last day with a run, 0 for today. */
export function lastActiveDaysAgo(activity: AgentActivity | undefined): number | undefined {
  const last = activity?.buckets.findLastIndex(({ total }) => total > 0) ?? -1
  return activity && last >= 0 ? activity.buckets.length - 1 - last : undefined
}

export interface AgentRowSources {
  runtimes: readonly AgentRuntime[]
  members: readonly Member[]
  runCounts: readonly AgentRunCount[]
  presence: PresenceMap
  activity: ActivityMap
  userId: string | null
  isAdmin: boolean
}

/**
 * Builds the rows of agents. A row in which nothing has changed keeps its identity, so that an event of one agent
 * renders one row of the list.
 */
export function createAgentRows() {
  let held = new Map<string, AgentListRow>()
  return (
    agents: readonly Agent[],
    { runtimes, members, runCounts, presence, activity, userId, isAdmin }: AgentRowSources,
  ): AgentListRow[] => {
    const runtimeOf = new Map(runtimes.map((runtime) => [runtime.id, runtime]))
    const memberOf = new Map(members.map((member) => [member.user_id, member]))
    const runCountOf = new Map(runCounts.map(({ agent_id, run_count }) => [agent_id, run_count]))
    const rows = agents.map((agent): AgentListRow => {
      const isOwnedByMe = userId !== null && agent.owner_id === userId
      const next: AgentListRow = {
        agent,
        runtime: agent.runtime_id ? runtimeOf.get(agent.runtime_id) : undefined,
        presence: presence.get(agent.id),
        runCount: runCountOf.get(agent.id) ?? 0,
        lastActiveDays: lastActiveDaysAgo(activity.get(agent.id)),
        owner: agent.owner_id ? memberOf.get(agent.owner_id) : undefined,
        isOwnedByMe,
        canManage: isAdmin || isOwnedByMe,
      }
      const before = held.get(agent.id)
      return before && shallow(before, next) ? before : next
    })
    held = new Map(rows.map((row) => [row.agent.id, row]))
    return rows
  }
}

const isInScope = ({ archived_at, owner_id }: Agent, scope: AgentScope, userId: string | null): boolean => {
  if (scope === 'archived') return Boolean(archived_at)
  return !archived_at && (scope === 'all' || (userId !== null && owner_id === userId))
}

export const agentsInScope = (agents: readonly Agent[], scope: AgentScope, userId: string | null): Agent[] =>
  agents.filter((agent) => isInScope(agent, scope, userId))

export const accessScopeOf = ({ permission_mode, invocation_targets }: Agent) =>
  effectiveAccessScope(permission_mode, invocation_targets)

/** Whether an agent's name or description matches the search. Chinese text can also be found by its pinyin. */
export const matchesAgentSearch = ({ agent }: AgentListRow, search: string, nameMatches: NameMatch): boolean =>
  !search.trim() ||
  nameMatches(agent.name, search) ||
  Boolean(agent.description && nameMatches(agent.description, search))

export const rowMatchesFilters = ({ agent, presence }: AgentListRow, filters: AgentListFilters): boolean =>
  passesFilter(filters.availability, presence?.availability) &&
  passesFilter(filters.runtimes, agent.runtime_id) &&
  passesFilter(filters.owners, agent.owner_id) &&
  passesFilter(filters.models, agent.model) &&
  passesFilter(filters.access, accessScopeOf(agent))

const { compare: compareNames } = new Intl.Collator()

export function sortAgentRows(
  rows: readonly AgentListRow[],
  field: AgentSortField,
  direction: SortDirection,
): AgentListRow[] {
  const factor = direction === 'asc' ? 1 : -1
  const byName = (a: AgentListRow, b: AgentListRow) => compareNames(a.agent.name, b.agent.name)
  const orders: Record<AgentSortField, (a: AgentListRow, b: AgentListRow) => number> = {
    name: (a, b) => factor * byName(a, b),
    runs: (a, b) => factor * (a.runCount - b.runCount) || byName(a, b),
    created: (a, b) => factor * (timeOf(a.agent.created_at) - timeOf(b.agent.created_at)),
    lastActive(a, b) {
      const [mine, theirs] = [a.lastActiveDays ?? Infinity, b.lastActiveDays ?? Infinity]
      // Fewer days mean a more recent run, so this comparison is reversed.
      if (mine !== theirs) return factor * (mine < theirs ? 1 : -1)
      return b.runCount - a.runCount || byName(a, b)
    },
  }
  return rows.toSorted(orders[field] ?? orders.name)
}
