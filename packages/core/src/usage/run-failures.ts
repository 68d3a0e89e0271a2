/*
 * Turns rows of run counts, split by day, agent, squad and failure reason, into the figures of a
 * failure report. One fold function adds a row to running counts, and the totals by day, by week,
 * by class, by agent and by squad all rest on it. Only the list of reasons adds up its own counts,
 * because the fold keeps classes and not the reasons themselves.
 */
import { groupRows } from '../lib/group-rows.ts'
import { normalizeSquadBucketId } from './agent-usage.ts'
import { FAILURE_CLASSES, failureClassOf, type FailureClass } from './failure-classes.ts'
import { buildWeekShells, sumByDay, sumByWeek } from './usage-periods.ts'

export interface FailureRow {
  date: string
  agent_id: string
  squad_id: string
  /** Why the runs failed. Empty for successful runs. */
  failure_reason: string
  task_count: number
}

export type ClassCounts = Record<FailureClass, number>
export interface FailureCounts extends ClassCounts {
  failed: number
  /** The number of all runs, including successful ones. */
  total: number
}

export const emptyClassCounts: Readonly<ClassCounts> = {
  auth: 0,
  rate_limit: 0,
  timeout: 0,
  provider: 0,
  runtime: 0,
  agent: 0,
  other: 0,
}

/**
 * Returns a new object for each call, because the fold changes its counts in place and would
 * otherwise alter the shared zeros.
 */
const noFailures = (): FailureCounts => ({ ...emptyClassCounts, failed: 0, total: 0 })

function foldFailureRow(counts: FailureCounts, { failure_reason, task_count }: FailureRow) {
  // Successful runs must count here, before the return below, because the failure rate is divided
  // by this total. A row of 8 successes and a row of 2 timeouts give a total of 10 and 2 failed.
  counts.total += task_count
  if (!failure_reason) return
  counts.failed += task_count
  counts[failureClassOf(failure_reason)] += task_count
}

function countFailures(rows: readonly FailureRow[]): FailureCounts {
  const counts = noFailures()
  for (const row of rows) foldFailureRow(counts, row)
  return counts
}

export const aggregateDailyErrors = (rows: readonly FailureRow[]) => sumByDay(rows, noFailures, foldFailureRow)

/**
 * The earliest day is used twice: it shortens the covered part of the first week, and it excludes
 * rows from before that day.
 */
export const aggregateWeeklyErrors = (
  rows: readonly FailureRow[],
  tz: string,
  weekCount: number,
  earliestDay?: string,
) => sumByWeek(rows, buildWeekShells(tz, weekCount, earliestDay), earliestDay, noFailures, foldFailureRow)

export interface FailureClassRow {
  failureClass: FailureClass
  count: number
}

export function aggregateFailureClasses(rows: readonly FailureRow[]): FailureClassRow[] {
  const counts = countFailures(rows)
  // Sorting is stable, so classes with equal counts stay in the order of the class list.
  return FAILURE_CLASSES.map((failureClass) => ({ failureClass, count: counts[failureClass] }))
    .filter(({ count }) => count > 0)
    .toSorted((a, b) => b.count - a.count)
}

export interface FailureReasonRow extends FailureClassRow {
  /** The failure reason, as returned by the server. */
  reason: string
}

export function aggregateFailureReasons(rows: readonly FailureRow[]): FailureReasonRow[] {
  const counts = new Map<string, number>()
  for (const { failure_reason: reason, task_count } of rows)
    if (reason) counts.set(reason, (counts.get(reason) ?? 0) + task_count)
  // Equal counts are ordered by reason, so the result doesn't depend on the order of the rows.
  return [...counts]
    .map(([reason, count]) => ({ reason, count, failureClass: failureClassOf(reason) }))
    .toSorted((a, b) => b.count - a.count || a.reason.localeCompare(b.reason))
}

export interface FailureFigures {
  failed: number
  total: number
  /** The share of failed runs, from 0 to 1. */
  rate: number
  classes: ClassCounts
}
export type AgentFailureRow = FailureFigures & { agentId: string }
export type SquadFailureRow = FailureFigures & { squadId: string }

export type FailureSortKey = 'failed' | 'rate'

/** The minimum number of runs for a meaningful failure rate. */
export const RATE_SAMPLE_RUNS = 10
export const hasRateSample = ({ total }: Pick<FailureFigures, 'total'>): boolean => total >= RATE_SAMPLE_RUNS

/** Sorts by the given value, highest first. Rows with equal values are sorted by the other value. */
function sortFailures<Row extends FailureFigures>(rows: readonly Row[], key: FailureSortKey): Row[] {
  // When sorted by failed runs, 4 of 10 comes before 4 of 40, because its rate of 0.4 is higher
  // than 0.1.
  const other = key === 'failed' ? 'rate' : 'failed'
  return rows.toSorted((a, b) => b[key] - a[key] || b[other] - a[other])
}
export const sortAgentFailures = (rows: readonly AgentFailureRow[], key: FailureSortKey) => sortFailures(rows, key)
export const sortSquadFailures = (rows: readonly SquadFailureRow[], key: FailureSortKey) => sortFailures(rows, key)

/**
 * Counts the failures of each group of rows with the same id. Groups without an id or without
 * failures are left out, so the result doesn't cover all runs.
 */
function failuresBy(rows: readonly FailureRow[], idOf: (row: FailureRow) => string | undefined) {
  return [...groupRows(rows, idOf)].flatMap(([id, own]) => {
    // Taking out both totals leaves exactly the counts by class.
    const { failed, total, ...classes } = countFailures(own)
    return id === undefined || failed === 0 ? [] : { id, failed, total, rate: total > 0 ? failed / total : 0, classes }
  })
}

export const aggregateAgentFailures = (rows: readonly FailureRow[]): AgentFailureRow[] =>
  sortAgentFailures(
    failuresBy(rows, ({ agent_id }) => agent_id).map(({ id, ...figures }) => ({ ...figures, agentId: id })),
    'failed',
  )

/**
 * Ids are normalized before grouping, so rows whose ids become equal are counted as one squad.
 */
export const aggregateSquadFailures = (
  rows: readonly FailureRow[],
  knownSquadIds?: ReadonlySet<string>,
): SquadFailureRow[] =>
  sortSquadFailures(
    failuresBy(rows, ({ squad_id }) => normalizeSquadBucketId(squad_id, knownSquadIds)).map(({ id, ...figures }) => ({
      ...figures,
      squadId: id,
    })),
    'failed',
  )
