import { groupRows } from '../lib/group-rows.ts'
import { addBuckets, estimateCost, tokensOf, type TokenBuckets, type UsageRow } from './usage-cost.ts'
import { aggregateCostByAgent, type CostByRow } from './usage-sums.ts'

/** The duration and results of agent runs. */
export interface RunTimeRow {
  date?: string
  agent_id?: string
  /** The squad that caused the runs. Empty for runs without a squad. */
  squad_id?: string
  total_seconds: number
  task_count: number
  /** The number of runs with known token usage. Older servers omit it. */
  metered_task_count?: number
  failed_count: number
  cancelled_count: number
}

interface UsageTotals {
  tokens: number
  /** The total cost in dollars. */
  cost: number
  seconds: number
  taskCount: number
  unreportedTaskCount: number
  hasReportedUsage: boolean
  /** False if tokens and cost are unknown. Their zeros must not be displayed. */
  hasUsageTotals: boolean
}

export interface AgentDashboardRow extends UsageTotals {
  agentId: string
}

export interface SquadDashboardRow extends UsageTotals {
  squadId: string
  members: AgentDashboardRow[]
}

/** The combined row for agents that the viewer has no access to. */
export const RESTRICTED_AGENTS_ROW_ID = '__restricted_agents__'
/** Agents that are no longer in the workspace. */
export const DELETED_AGENTS_ROW_ID = '__deleted_agents__'
export const DELETED_SQUADS_ROW_ID = '__deleted_squads__'

export const isSyntheticAgentRow = ({ agentId }: Pick<AgentDashboardRow, 'agentId'>): boolean =>
  agentId === RESTRICTED_AGENTS_ROW_ID || agentId === DELETED_AGENTS_ROW_ID
export const isSyntheticSquadRow = ({ squadId }: Pick<SquadDashboardRow, 'squadId'>): boolean =>
  squadId === DELETED_SQUADS_ROW_ID

/**
 * Returns the id by which a run's usage is grouped: its squad's, or a shared id for all deleted squads. Returns
 * undefined for runs without a squad. While the list of squads is loading, no squad counts as deleted.
 */
export function normalizeSquadBucketId(
  squadId: string | undefined,
  knownSquadIds?: ReadonlySet<string>,
): string | undefined {
  if (!squadId) return undefined
  return knownSquadIds && !knownSquadIds.has(squadId) ? DELETED_SQUADS_ROW_ID : squadId
}

export interface DailyTotals extends TokenBuckets {
  cost: number
  taskCount: number
}

export function computeDailyTotals(usage: readonly UsageRow[]): DailyTotals {
  const totals = { input: 0, output: 0, cacheRead: 0, cacheWrite: 0, cost: 0, taskCount: 0 }
  for (const row of usage) {
    addBuckets(totals, tokensOf(row))
    totals.cost += estimateCost(row)
    totals.taskCount += row.task_count ?? 0
  }
  return totals
}

/**
 * Adds up the rows of each agent. The server returns one for each squad that the agent worked in, and one for its other
 * runs.
 */
function sumRunTimeByAgent(rows: readonly RunTimeRow[]): Map<string, RunTimeRow> {
  const agents = new Map<string, RunTimeRow>()
  for (const row of rows) {
    const id = row.agent_id ?? ''
    const sum = agents.get(id)
    if (!sum) {
      agents.set(id, { ...row })
      continue
    }
    sum.total_seconds += row.total_seconds
    sum.task_count += row.task_count
    sum.failed_count += row.failed_count
    sum.cancelled_count += row.cancelled_count
    if (row.metered_task_count !== undefined)
      sum.metered_task_count = (sum.metered_task_count ?? 0) + row.metered_task_count
  }
  return agents
}

const byCostAndTime = (a: UsageTotals, b: UsageTotals) => b.cost - a.cost || b.seconds - a.seconds

export function mergeAgentDashboardRows(
  /** From `aggregateCostByAgent`. */
  costRows: readonly CostByRow[],
  runTimeRows: readonly RunTimeRow[],
): AgentDashboardRow[] {
  const runTimes = sumRunTimeByAgent(runTimeRows)
  const metered = costRows.map(({ key: agentId, tokens, cost, taskCount: costedTasks }): AgentDashboardRow => {
    const runTime = runTimes.get(agentId)
    runTimes.delete(agentId)
    const taskCount = runTime?.task_count ?? costedTasks
    return {
      agentId,
      tokens,
      cost,
      seconds: runTime?.total_seconds ?? 0,
      taskCount,
      unreportedTaskCount: Math.max(0, taskCount - (runTime?.metered_task_count ?? taskCount)),
      hasReportedUsage: true,
      hasUsageTotals: true,
    }
  })
  const unmetered = [...runTimes].map(([agentId, row]): AgentDashboardRow => {
    const { task_count, metered_task_count = 0 } = row
    return {
      agentId,
      tokens: 0,
      cost: 0,
      seconds: row.total_seconds,
      taskCount: task_count,
      unreportedTaskCount: row.metered_task_count === undefined ? 0 : Math.max(0, task_count - metered_task_count),
      hasReportedUsage: metered_task_count > 0,
      hasUsageTotals: false,
    }
  })
  return [...metered, ...unmetered].toSorted(byCostAndTime)
}

const sumTotals = (rows: readonly UsageTotals[]): UsageTotals => ({
  tokens: rows.reduce((sum, { tokens }) => sum + tokens, 0),
  cost: rows.reduce((sum, { cost }) => sum + cost, 0),
  seconds: rows.reduce((sum, { seconds }) => sum + seconds, 0),
  taskCount: rows.reduce((sum, { taskCount }) => sum + taskCount, 0),
  unreportedTaskCount: rows.reduce((sum, { unreportedTaskCount }) => sum + unreportedTaskCount, 0),
  hasReportedUsage: rows.some(({ hasReportedUsage }) => hasReportedUsage),
  hasUsageTotals: rows.some(({ hasUsageTotals }) => hasUsageTotals),
})

/** Merges deleted agents into one last row. Does nothing until the workspace's agents have loaded. */
export function bucketUnknownAgentRows(
  rows: readonly AgentDashboardRow[],
  knownAgentIds?: ReadonlySet<string>,
): AgentDashboardRow[] {
  if (!knownAgentIds) return [...rows]
  const isKnown = ({ agentId }: AgentDashboardRow) => knownAgentIds.has(agentId) || agentId === RESTRICTED_AGENTS_ROW_ID
  const deleted = rows.filter((row) => !isKnown(row))
  if (deleted.length === 0) return [...rows]
  return [...rows.filter(isKnown), { ...sumTotals(deleted), agentId: DELETED_AGENTS_ROW_ID, seconds: 0, taskCount: 0 }]
}

/**
 * Adds up usage and run time by squad. Runs without a squad are excluded, so the rows don't add up to the workspace's
 * total.
 */
export function aggregateSquadDashboardRows(
  usageRows: readonly UsageRow[],
  runTimeRows: readonly RunTimeRow[],
  knownAgentIds?: ReadonlySet<string>,
  knownSquadIds?: ReadonlySet<string>,
): SquadDashboardRow[] {
  const bucketOf = ({ squad_id }: { squad_id?: string }) => normalizeSquadBucketId(squad_id, knownSquadIds)
  const usage = groupRows(usageRows, bucketOf)
  const runTimes = groupRows(runTimeRows, bucketOf)
  return [...new Set([...usage.keys(), ...runTimes.keys()])]
    .filter((squadId) => squadId !== undefined)
    .map((squadId) => {
      const agents = mergeAgentDashboardRows(
        aggregateCostByAgent(usage.get(squadId) ?? []),
        runTimes.get(squadId) ?? [],
      )
      const members = bucketUnknownAgentRows(agents, knownAgentIds)
      return { ...sumTotals(members), squadId, members }
    })
    .toSorted(byCostAndTime)
}
