import type { IssueEnvironmentCommand } from '@quorvel/core/api/endpoints/environments.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { findIssue } from '../issues/issue.ts'
import { runtimes } from './runtimes.ts'

/** Something that a run left running on a machine. Practice machines only say so; nothing listens there. */
interface Environment extends Stored {
  workspace_id: string
  parent_id: string
  name: string
  repo: string
  runtime_id: string
  task_id: string
  state: 'running' | 'stopped'
  started_at: string
  ended_at?: string
}
const environments = records<Environment>('issue_environment', 'environment')

/** An order to the machine, which is carried out a moment later. */
interface Command extends Stored {
  parent_id: string
  action: string
  environment_id?: string
  runtime_id: string
  task_id: string
  repo: string
  name: string
  actor_type: IssueEnvironmentCommand['actor_type']
  actor_id: string
}
const commands = records<Command>('environment_command', 'command')
const takes = 1500

const declared = [{ repo: 'larkfield/app', name: 'web', label: 'The office pages', start: 'pnpm dev' }]
const log = ['Practice machine: no program runs here.', 'A real one would show the last lines that it printed.']

const finishedAt = ({ created_at }: Command) => new Date(Date.parse(created_at) + takes).toISOString()

function showCommand(store: Store, command: Command): IssueEnvironmentCommand {
  const isDone = finishedAt(command) <= store.now()
  return {
    environment_id: null,
    ...without(command, 'parent_id', 'revision', 'updated_at'),
    status: isDone ? 'succeeded' : 'pending',
    error: '',
    completed_at: isDone ? finishedAt(command) : null,
    output: isDone && command.action === 'logs' ? log.join('\n') : null,
  }
}

const canControl = (call: WorkspaceCall, runtimeId: string) =>
  atLeast(call, 'admin') || runtimes.find(call.store, runtimeId)?.owner_id === call.userId

/** The newest run of the issue on each machine that is there: a start uses its code. */
const latestRuns = ({ store }: WorkspaceCall, issueId: string) =>
  store.db
    .all<{ id: string; runtime_id: string }>(
      `SELECT id, runtime_id, max(created_at) FROM tasks WHERE issue_id = ? AND runtime_id IS NOT NULL GROUP BY runtime_id`,
      [issueId],
    )
    .filter(({ runtime_id }) => runtimes.find(store, runtime_id)?.status === 'online')

function list(call: WorkspaceCall) {
  const { store } = call
  const issue = findIssue(call, call.params['id'] ?? '')
  const orders = commands.list(store, { parentId: issue.id }).map((command) => showCommand(store, command))
  const isPending = ({ status }: IssueEnvironmentCommand) => status === 'pending'
  return {
    environments: environments.list(store, { parentId: issue.id }).map((environment) => {
      const own = orders.filter(({ environment_id }) => environment_id === environment.id)
      const origin = own.findLast(({ action }) => action === 'start' || action === 'restart')
      return {
        ...without(environment, 'parent_id', 'workspace_id', 'revision', 'created_at', 'updated_at'),
        source: 'config',
        kind: 'server',
        url: '',
        local_key: '',
        agent_id: null,
        origin: origin ? { action: origin.action, actor_type: origin.actor_type, actor_id: origin.actor_id } : null,
        ended_at: environment.ended_at ?? null,
        expires_at: null,
        last_seen_at: store.now(),
        pending_action: own.find((command) => isPending(command)) ?? null,
        last_action: own.findLast((command) => !isPending(command)) ?? null,
        can_control: canControl(call, environment.runtime_id),
        controllable: true,
      }
    }),
    configs: latestRuns(call, issue.id).map(({ id, runtime_id }) => ({
      runtime_id,
      task_id: id,
      can_control: canControl(call, runtime_id),
      environments: declared,
    })),
    pending_starts: orders.filter((command) => command.action === 'start' && isPending(command)),
    failed_starts: [],
  }
}

function order(
  call: WorkspaceCall,
  action: string,
  { id: environment_id, runtime_id, task_id, repo, name }: Environment,
) {
  const { store, actor } = call
  if (!canControl(call, runtime_id)) forbidden('use this machine')
  const issue = findIssue(call, call.params['id'] ?? '')
  const command = { parent_id: issue.id, action, environment_id, runtime_id, task_id, repo, name }
  const by = { actor_type: actor.type, actor_id: actor.id }
  return showCommand(store, insert<Command>(call, commands, { ...command, ...by }))
}

function start(call: WorkspaceCall) {
  const { store, workspace } = call
  const issue = findIssue(call, call.params['id'] ?? '')
  const fields = { task_id: text(1), repo: text(1), name: text(1) }
  const { task_id, repo, name } = readFields(fields, call.body, true) as Record<keyof typeof fields, string>
  const run = latestRuns(call, issue.id).find(({ id }) => id === task_id)
  if (!run || !declared.some((one) => one.repo === repo && one.name === name))
    return refuse(422, 'This run’s machine is off, or its code no longer has this environment.', {
      code: 'environment_unavailable',
    })
  return store.commit(() => {
    const place = { workspace_id: workspace.id, parent_id: issue.id, started_at: store.now() }
    const fresh = { name, repo, runtime_id: run.runtime_id, task_id, state: 'running' as const }
    return order(call, 'start', insert<Environment>(call, environments, { ...place, ...fresh }))
  })
}

const control =
  (action: string, fieldsOf: (store: Store) => Partial<Environment> = () => ({})) =>
  (call: WorkspaceCall) =>
    call.store.commit(() => {
      const held = environments.find(call.store, call.params['environmentId'] ?? '')
      if (held?.parent_id !== findIssue(call, call.params['id'] ?? '').id) return gone('environment')
      return order(call, action, change(call, environments, held.id, { fields: () => fieldsOf(call.store) }))
    })

const one = '/api/issues/:id/environments/:environmentId'

export const environmentRoutes = [
  inWorkspace('GET /api/issues/:id/environments', list),
  forMembers('POST /api/issues/:id/environments', start),
  forMembers(
    `POST ${one}/stop`,
    control('stop', (store) => ({ state: 'stopped', ended_at: store.now() })),
  ),
  forMembers(
    `POST ${one}/restart`,
    control('restart', (store) => ({ state: 'running', started_at: store.now(), ended_at: undefined })),
  ),
  forMembers(`POST ${one}/logs`, control('logs')),
  inWorkspace('GET /api/issues/:id/environment-commands/:commandId', (call) => {
    const command = commands.find(call.store, call.params['commandId'] ?? '')
    const isHere = command?.parent_id === findIssue(call, call.params['id'] ?? '').id
    return isHere ? showCommand(call.store, command) : gone('command')
  }),
]
