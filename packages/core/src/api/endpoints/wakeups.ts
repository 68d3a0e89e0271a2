import { z } from 'zod'
import type {
  IssueWakeup,
  SystemWakeup,
  WakeupCondition,
  WakeupRun,
  WakeupSummary,
  WorkspaceSystemWakeup,
  WorkspaceWakeup,
  WorkspaceWakeupPage,
} from '../../types/wakeup.ts'
import type { Http } from '../http.ts'
import { flag, listOf, number, record, text, texts, word } from './fields.ts'
import { callsOf, nothing, orElse, orFail } from './shapes.ts'

const wakeupFields = {
  id: z.string(),
  issue_id: text,
  agent_name: text,
  kind: word<IssueWakeup['kind']>(),
  mode: word<IssueWakeup['mode']>(),
  enabled: flag,
  event_types: texts,
}
const IssueWakeupSchema: z.ZodType<IssueWakeup> = record(wakeupFields)
const IssueWakeupListSchema = z.array(IssueWakeupSchema)
const WakeupSummarySchema: z.ZodType<WakeupSummary> = record({ ...wakeupFields, active_count: number })

const counts = z.record(z.string(), z.number())
const WorkspaceWakeupSchema: z.ZodType<WorkspaceWakeup> = record({
  ...wakeupFields,
  issue_identifier: text,
  issue_title: text,
  source: word<WorkspaceWakeup['source']>(),
})
const WorkspaceWakeupPageSchema: z.ZodType<WorkspaceWakeupPage> = record({
  items: z.array(WorkspaceWakeupSchema),
  total: z.number(),
  counts,
  agents: listOf(record({ id: z.string(), name: text })),
})
const WakeupCountsSchema = record({ counts, items: listOf(WorkspaceWakeupSchema) })

const SystemWakeupSchema: z.ZodType<SystemWakeup> = record({
  rule: z.string(),
  enabled: flag,
  instruction: text,
  default_instruction: text,
  total: number,
  remaining: number,
  waiting: texts,
})
const WorkspaceSystemWakeupSchema: z.ZodType<WorkspaceSystemWakeup> = record({
  rule: z.string(),
  enabled: flag,
  instruction: text,
  builtin_instruction: text,
  customized: number,
})
const WakeupRunSchema: z.ZodType<WakeupRun> = record({ id: z.string(), created_at: text })

/** A new rule. It has either a `condition` or `event_types`. */
export interface CreateIssueWakeupInput extends Pick<IssueWakeup, 'kind' | 'mode'> {
  agent_id: string
  instruction: string
  at?: string
  interval_seconds?: number
  cron_expression?: string
  timezone?: string
  expires_at?: string
  expires_in_seconds?: number
  on_timeout?: 'wake' | 'end'
  max_fires?: number
  condition?: WakeupCondition
  event_types?: string[]
  filter_actor_type?: 'member' | 'agent'
  filter_actor_id?: string
  filter_agent_id?: string
}

export function wakeupsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    /** Fetches a page of the workspace's rules. All filters are sent, including empty ones. */
    listWorkspaceWakeups: (filters: Record<string, string | number | boolean>) =>
      read('GET /api/issue-wakeups', orFail(WorkspaceWakeupPageSchema, 'Could not load workspace wakeups'), {
        query: filters,
      }),

    /** The number of rows in each scope. The first item is the rule that was paused most recently. */
    getWakeupCounts: () => read('GET /api/issue-wakeups/counts', orElse(WakeupCountsSchema, { counts: {}, items: [] })),

    listPausedWakeups: () => read('GET /api/issue-wakeups/paused', orElse(IssueWakeupListSchema, [])),

    /** Fetches a summary of the upcoming rules of all issues. */
    listWakeupSummaries: () => read('GET /api/issue-wakeups/summaries', orElse(z.array(WakeupSummarySchema), [])),

    listIssueWakeups: (issueId: string) =>
      read('GET /api/issues/:issueId/wakeups', orElse(IssueWakeupListSchema, []), { issueId }),

    createIssueWakeup: (issueId: string, input: CreateIssueWakeupInput) =>
      create('POST /api/issues/:issueId/wakeups', orFail(IssueWakeupSchema, 'Invalid wakeup response'), {
        issueId,
        body: input,
      }),

    /** `rearm` activates a rule that has fired or expired again. A rule with a set time needs a new one. */
    enableIssueWakeup: (issueId: string, wakeupId: string, input: { revision: number; rearm?: boolean; at?: string }) =>
      send('POST /api/issues/:issueId/wakeups/:wakeupId/enable', { issueId, wakeupId, body: input }),

    /** Fires the rule immediately. */
    triggerIssueWakeup: (issueId: string, wakeupId: string) =>
      create('POST /api/issues/:issueId/wakeups/:wakeupId/trigger', nothing, { issueId, wakeupId }),

    deleteIssueWakeup: (issueId: string, wakeupId: string) =>
      send('DELETE /api/issues/:issueId/wakeups/:wakeupId', { issueId, wakeupId }),

    disableIssueWakeup: (issueId: string, wakeupId: string) =>
      send('POST /api/issues/:issueId/wakeups/:wakeupId/disable', { issueId, wakeupId }),

    /** Fails if the instruction has changed since the edit began. */
    editIssueWakeupInstruction: (
      issueId: string,
      wakeupId: string,
      input: { instruction: string; expected_instruction: string; revision: number },
    ) => send('PATCH /api/issues/:issueId/wakeups/:wakeupId', { issueId, wakeupId, body: input }),

    listIssueWakeupRuns: (issueId: string, wakeupId: string) =>
      read(
        'GET /api/issues/:id/wakeups/:wakeupId/runs',
        orFail(z.array(WakeupRunSchema), 'Could not load wakeup runs'),
        { id: issueId, wakeupId },
      ),

    listIssueSystemWakeups: (issueId: string) =>
      read('GET /api/issues/:id/system-wakeups', orFail(z.array(SystemWakeupSchema), 'Could not load system wakeups'), {
        id: issueId,
      }),

    /**
     * Gives the issue its own setting for a system rule, instead of the workspace's default. With an empty instruction,
     * the rule uses the default text.
     */
    updateIssueSystemWakeup: (issueId: string, rule: string, input: { enabled: boolean; instruction?: string }) =>
      send('PUT /api/issues/:issueId/system-wakeups/:rule', { issueId, rule, body: input }),

    listWorkspaceSystemWakeups: () => read('GET /api/system-wakeups', orElse(z.array(WorkspaceSystemWakeupSchema), [])),

    updateWorkspaceSystemWakeup: (rule: string, input: { enabled: boolean } | { instruction: string }) =>
      send('PUT /api/system-wakeups/:rule', { rule, body: input }),
  }
}
