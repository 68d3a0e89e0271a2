/*
 * Lists the environments of an issue and sends commands to start, stop or restart them or to read
 * their logs. A command's response only describes the command, which can still be pending, so the
 * caller asks for it again by its id until the status changes. `issueEnvironmentCommand` handles
 * all of these requests, and turns an invalid response into a failed command. The list is read
 * separately and falls back to an empty one.
 */
import { z } from 'zod'
import type { ActorType } from '../../types/actor.ts'
import type { Http, RequestOptions } from '../http.ts'
import { path } from '../path.ts'
import { flag, lenient, listOf, maybe, record, text, textOrNull, word } from './fields.ts'
import { callsOf, orElse } from './shapes.ts'

/** A command for the machine that runs an issue's environment. "pending" until the machine responds. */
export type IssueEnvironmentCommand = z.infer<typeof IssueEnvironmentCommandSchema>
/**
 * `id` and `status` are strict because polling depends on them. Without either, the record is
 * invalid and `issueEnvironmentCommand` returns its failed command instead.
 */
export const IssueEnvironmentCommandSchema = record({
  id: z.string(),
  action: text,
  status: z.string(),
  error: text,
  environment_id: textOrNull,
  runtime_id: text,
  task_id: textOrNull,
  repo: text,
  name: text,
  actor_type: lenient(word<ActorType>(), 'member'),
  actor_id: textOrNull,
  created_at: text,
  completed_at: textOrNull,
  /** The log, if the command requested one. */
  output: textOrNull,
})

/** A process that an agent's run has left running. */
export type IssueEnvironment = z.infer<typeof IssueEnvironmentSchema>
/**
 * The two actions and the exit code fall back to null on their own, so an invalid nested command
 * doesn't cost the whole list. A fallback of 0 for the exit code would look like a successful
 * exit.
 */
const IssueEnvironmentSchema = record({
  id: z.string(),
  name: text,
  /** "starting", "running", "stopped", "exited" or "unreachable". */
  state: text,
  /** "config" or "detected". */
  source: text,
  /** "app" for a desktop application, which has a window but no URL. */
  kind: text,
  url: text,
  local_key: text,
  repo: text,
  runtime_id: textOrNull,
  task_id: textOrNull,
  agent_id: textOrNull,
  origin: maybe(record({ action: text, actor_type: word<ActorType>(), actor_id: textOrNull }).nullable()),
  started_at: text,
  ended_at: textOrNull,
  expires_at: textOrNull,
  last_seen_at: text,
  pending_action: lenient(IssueEnvironmentCommandSchema.nullable(), null),
  last_action: lenient(IssueEnvironmentCommandSchema.nullable(), null),
  can_control: flag,
  controllable: flag,
  detail: textOrNull,
  excerpt: textOrNull,
  exit_code: lenient(z.number().nullable(), null),
})

export type IssueEnvironments = z.infer<typeof IssueEnvironmentsSchema>
/**
 * Only `environments` must be there. The fallback in `listIssueEnvironments` therefore names just
 * that field.
 */
export const IssueEnvironmentsSchema = record({
  environments: z.array(IssueEnvironmentSchema),
  /** The configurations that can be started on each runtime. */
  configs: listOf(
    record({
      runtime_id: z.string(),
      task_id: text,
      can_control: flag,
      environments: listOf(record({ repo: text, name: z.string(), label: text, start: text })),
    }),
  ),
  pending_starts: listOf(IssueEnvironmentCommandSchema),
  failed_starts: listOf(IssueEnvironmentCommandSchema),
})

export function environmentsEndpoints(http: Http) {
  const { read } = callsOf(http)

  /** An invalid response counts as a failed command. Otherwise the caller would poll forever. */
  async function issueEnvironmentCommand(commandPath: string, action: string, init: RequestOptions = {}) {
    // Repeats the requested action, so that the failure can be shown as that of a stop or a start.
    // It replaces invalid responses only: if `http.fetch` rejects, the caller gets that error.
    const instead = { id: '', action, status: 'failed', created_at: new Date().toISOString() }
    // Names the endpoint without its ids: two UUIDs in a stop request give `POST
    // /api/issues/:id/environments/:id/stop`. Only runs of 36 lowercase hex digits and hyphens are
    // replaced, so a short id such as `i1` stays.
    const endpoint = `${init.method ?? 'GET'} ${commandPath.replaceAll(/[0-9a-f-]{36}/g, ':id')}`
    return orElse(IssueEnvironmentCommandSchema, instead)(await http.fetch(commandPath, init), endpoint)
  }
  // Without an argument there is no `body` key at all, because spreading `false` adds nothing.
  const post = (body?: unknown) => ({
    method: 'POST',
    ...(body !== undefined && { body: JSON.stringify(body) }),
  })

  return {
    issueEnvironmentCommand,

    listIssueEnvironments: (issueId: string) =>
      read('GET /api/issues/:id/environments', orElse(IssueEnvironmentsSchema, { environments: [] }), { id: issueId }),

    startIssueEnvironment: (issueId: string, declared: { task_id: string; repo: string; name: string }) =>
      issueEnvironmentCommand(path`/api/issues/${issueId}/environments`, 'start', post(declared)),

    stopIssueEnvironment: (issueId: string, environmentId: string) =>
      issueEnvironmentCommand(path`/api/issues/${issueId}/environments/${environmentId}/stop`, 'stop', post()),

    restartIssueEnvironment: (issueId: string, environmentId: string) =>
      issueEnvironmentCommand(path`/api/issues/${issueId}/environments/${environmentId}/restart`, 'restart', post()),

    // This is a POST because it gives the machine a command. The log comes in the command's
    // `output`, possibly only in a later `getIssueEnvironmentCommand`.
    readIssueEnvironmentLogs: (issueId: string, environmentId: string) =>
      issueEnvironmentCommand(path`/api/issues/${issueId}/environments/${environmentId}/logs`, 'logs', post()),

    // No `init` means a GET. The last argument matters only for an invalid response, since a valid
    // one has its own action.
    getIssueEnvironmentCommand: (issueId: string, commandId: string) =>
      issueEnvironmentCommand(path`/api/issues/${issueId}/environment-commands/${commandId}`, ''),
  }
}
