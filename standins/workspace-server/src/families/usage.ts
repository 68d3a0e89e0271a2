/*
 * Serves totals of tokens and runs, either for one runtime or for a section of the dashboard. Both
 * paths read the entries of a period with `readUsage` and fold them with `sumBy` into rows grouped
 * by key fields. For the dashboard, the `parts` table decides the grouping and the summed fields,
 * so a new section needs an entry there and no new route.
 */
import type { WorkspaceCall } from '../engine/call.ts'
import { findHere } from '../engine/find-here.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { readUsage, runFields, sumBy, tokenFields, type UsageEntry } from '../runs/usage-report.ts'
import { agents, maySeeAgent } from './agents.ts'
import { runtimes } from './runtimes.ts'

/** Uses a try, because `Intl.supportedValuesOf` lacks the aliases of time zones. */
function isTimeZone(timeZone: string): boolean {
  try {
    // The constructor throws a RangeError for an unknown zone, which is the whole check.
    return Boolean(new Intl.DateTimeFormat('en', { timeZone }))
  } catch {
    return false
  }
}

function periodOf({ query }: WorkspaceCall) {
  const timeZone = query.get('tz') || 'UTC'
  if (!isTimeZone(timeZone)) refuse(400, 'There is no such time zone.', { code: 'invalid_timezone' })
  // Without `days`, or with 0 or plain text, the period is 30 days. A request for 1000 days gets
  // 365.
  return { days: Math.min(365, Number(query.get('days')) || 30), timeZone }
}

const models = ['provider', 'model'] as const

/**
 * Entries that fail this test have neither a metered task nor a model, and would add rows without
 * usage to tables of tokens.
 */
const hasReported = ({ metered_task_count, model }: UsageEntry) => metered_task_count > 0 || model !== ''

function ofRuntime(call: WorkspaceCall, keys: (keyof UsageEntry)[], sums: readonly (keyof UsageEntry)[] = tokenFields) {
  const runtime = findHere(call, runtimes)
  const used = readUsage(call, periodOf(call), 'runtime_id = ?', [runtime.id])
  return sumBy(used.filter(hasReported), keys, sums)
}

/** The filter value for runs without a squad. */
const STANDALONE_SQUAD = 'none'
/** The id for the combined usage of all agents that the user can't see. */
const RESTRICTED_AGENTS = '__restricted_agents__'

/** The sections of the dashboard, with the fields by which each is grouped and those that are summed. */
const parts: Record<string, { keys: (keyof UsageEntry)[]; sums: readonly (keyof UsageEntry)[] }> = {
  'daily-usage': { keys: ['date', ...models], sums: [...tokenFields, 'task_count'] },
  'agent-usage': { keys: ['agent_id', 'squad_id', ...models], sums: [...tokenFields, 'task_count'] },
  'run-time': { keys: ['agent_id', 'squad_id'], sums: runFields },
  'daily-runs': { keys: ['date'], sums: runFields },
  failures: { keys: ['date', 'agent_id', 'squad_id', 'failure_reason'], sums: ['task_count'] },
}

function dashboard(call: WorkspaceCall) {
  const part = parts[call.params['part'] ?? '']
  if (!part) return gone('part of the dashboard')
  const project = call.query.get('project_id')
  const squad = call.query.get('squad_id')
  const conditions = [
    ...(project ? ['issue_id IN (SELECT id FROM issues WHERE project_id = ?)'] : []),
    ...(squad ? [`coalesce(document ->> 'squad_id', '') = ?`] : []),
  ]
  // The values must stand in the order of the conditions above, because each fills the next
  // question mark. Runs without a squad are stored without a `squad_id`, which `coalesce` turns
  // into an empty string, so 'none' becomes that too.
  const values = [...(project ? [project] : []), ...(squad ? [squad === STANDALONE_SQUAD ? '' : squad] : [])]
  const entries = readUsage(call, periodOf(call), conditions.join(' AND ') || 'TRUE', values)
  const hidden = new Set(agents.list(call.store).flatMap((agent) => (maySeeAgent(call, agent) ? [] : agent.id)))
  // The ids must be replaced before the summing. That way three hidden agents with the same other
  // keys end up in one row, not in three that would reveal how many there are.
  for (const entry of entries) if (hidden.has(entry.agent_id)) entry.agent_id = RESTRICTED_AGENTS
  // Sections about runs and failures keep entries without reported usage, because such runs still
  // count there.
  return sumBy(
    part.sums === runFields || part.keys.includes('failure_reason') ? entries : entries.filter(hasReported),
    part.keys,
    part.sums,
  )
}

export const usageRoutes = [
  forMembers('GET /api/runtimes/:id/usage', (call) => ofRuntime(call, ['date', ...models])),
  forMembers('GET /api/runtimes/:id/usage/by-agent', (call) =>
    ofRuntime(call, ['agent_id', ...models], [...tokenFields, 'task_count']),
  ),
  forMembers('GET /api/runtimes/:id/usage/by-hour', (call) => ofRuntime(call, ['hour', ...models])),
  forMembers('GET /api/dashboard/:part', dashboard),
]
