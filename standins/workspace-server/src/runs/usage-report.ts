import type { TaskUsage } from '@quorvel/core/types/task.ts'
import type { Call } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import { toTask } from './task.ts'

export interface Period {
  days: number
  /** The time zone that determines where days begin. */
  timeZone: string
}

/** The usage of one run and model, with the fields by which reports are grouped. A run without usage data has one row as well. */
export interface UsageEntry extends TaskUsage {
  date: string
  hour: number
  agent_id: string
  squad_id: string
  failure_reason: string
  /** Counted once per run, so these are 0 in all but its first row. */
  task_count: number
  failed_count: number
  cancelled_count: number
  metered_task_count: number
  total_seconds: number
}

export const tokenFields = [
  'input_tokens',
  'output_tokens',
  'cache_read_tokens',
  'cache_write_tokens',
  'cost_usd_ticks',
  'uncosted_input_tokens',
  'uncosted_output_tokens',
  'uncosted_cache_read_tokens',
  'uncosted_cache_write_tokens',
] as const
export const runFields = [
  'total_seconds',
  'task_count',
  'metered_task_count',
  'failed_count',
  'cancelled_count',
] as const

/** Returns the tokens without a known price, because a sum can mix both kinds. */
function uncostedTokens(used: TaskUsage) {
  const rest = used.cost_usd_ticks ? {} : used
  return {
    uncosted_input_tokens: used.uncosted_input_tokens ?? rest.input_tokens ?? 0,
    uncosted_output_tokens: used.uncosted_output_tokens ?? rest.output_tokens ?? 0,
    uncosted_cache_read_tokens: used.uncosted_cache_read_tokens ?? rest.cache_read_tokens ?? 0,
    uncosted_cache_write_tokens: used.uncosted_cache_write_tokens ?? rest.cache_write_tokens ?? 0,
  }
}

/** Returns the usage of runs that ended in the last `days` days, including today. */
export function readUsage(call: Call, { days, timeZone }: Period, condition: string, values: string[]): UsageEntry[] {
  const { store, workspace } = call
  const since = new Date(Date.parse(store.now()) - (days + 1) * 86_400_000).toISOString()
  const rows = store.db.all(
    `SELECT tasks.* FROM tasks WHERE workspace_id = ? AND completed_at > ? AND ${condition} ORDER BY completed_at`,
    [workspace.id, since, ...values],
  )
  const date = new Intl.DateTimeFormat('en-CA', { timeZone, year: 'numeric', month: '2-digit', day: '2-digit' })
  const firstDay = new Date(Date.parse(date.format(new Date(store.now()))) - (days - 1) * 86_400_000)
    .toISOString()
    .slice(0, 10)
  const hour = new Intl.DateTimeFormat('en-US', { timeZone, hour: 'numeric', hourCycle: 'h23' })
  return rows.flatMap((row: Row) => {
    const { status, usage = [], agent_id, squad_id = '', ...task } = toTask(row)
    const at = new Date(task.completed_at ?? task.created_at)
    if (date.format(at) < firstDay) return []
    const seconds = task.started_at ? Math.round((at.getTime() - Date.parse(task.started_at)) / 1000) : 0
    const place = {
      date: date.format(at),
      hour: Number(hour.format(at)),
      agent_id,
      squad_id,
      failure_reason: status === 'failed' ? (task.failure_reason ?? 'unknown') : '',
    }
    return (usage.length > 0 ? usage : [{}]).map((used, index): UsageEntry => ({
      provider: '',
      model: '',
      ...used,
      ...uncostedTokens(used),
      ...place,
      task_count: index === 0 ? 1 : 0,
      metered_task_count: index === 0 && usage.length > 0 ? 1 : 0,
      failed_count: index === 0 && status === 'failed' ? 1 : 0,
      cancelled_count: index === 0 && status === 'cancelled' ? 1 : 0,
      total_seconds: index === 0 ? seconds : 0,
    }))
  })
}

/** Groups the entries by the keys and adds up the other fields. */
export function sumBy(entries: UsageEntry[], keys: (keyof UsageEntry)[], sums: readonly (keyof UsageEntry)[]) {
  const rows = new Map<string, Record<string, string | number>>()
  for (const entry of entries) {
    const id = keys.map((key) => entry[key]).join('\u0000')
    const row = rows.get(id) ?? Object.fromEntries(keys.map((key) => [key, entry[key] ?? '']))
    for (const field of sums) row[field] = Number(row[field] ?? 0) + Number(entry[field] ?? 0)
    rows.set(id, row)
  }
  return [...rows.values()]
}
