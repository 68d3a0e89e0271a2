/*
 * Simulates the environments that runs leave behind on an issue, and the commands to start, stop,
 * restart or read them. There are no timers: a command is stored with its result already decided,
 * and each read compares its creation time with the store's clock to tell whether it is still
 * pending. The environment likewise gets its final state at once, while showEnvironment hides that
 * state as long as a command is pending. Requests therefore go through start or control, which
 * write the environment, and then through order, which checks rights and stores the command.
 */
import type { IssueEnvironment, IssueEnvironmentCommand } from '@quorvel/core/api/endpoints/environments.ts'
import { atLeast, type Call, type WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { findIssue } from '../issues/issue.ts'
import { runtimes } from './runtimes.ts'

/** An environment that a run has left running. It only exists as a record: no process is behind it. */
interface Environment extends Stored, Partial<Omit<IssueEnvironment, 'id' | 'state' | 'task_id' | 'runtime_id'>> {
  workspace_id: string
  /**
   * The id of the issue, by which environments are listed.
   */
  parent_id: string
  name: string
  runtime_id: string
  task_id: string
  /** The state after the latest command has completed. */
  state: 'running' | 'stopped' | 'exited'
  /**
   * After a restart, this lies ahead of the clock until the command completes.
   */
  started_at: string
}
const environments = records<Environment>('issue_environment', 'environment')

/** A command to the machine. It completes after a moment. */
interface Command extends Stored {
  /**
   * The id of the issue, as for environments, and not that of the environment.
   */
  parent_id: string
  action: string
  /**
   * Absent for a start that is going to fail, since no environment is created for it.
   */
  environment_id?: string
  runtime_id: string
  task_id: string
  repo: string
  name: string
  actor_type: IssueEnvironmentCommand['actor_type']
  actor_id: string
  /** The result, if it doesn't succeed. */
  outcome?: 'failed' | 'expired'
  /**
   * Stored from the beginning, but shown only once the command has completed.
   */
  error?: string
}
const commands = records<Command>('environment_command', 'command')
/**
 * Milliseconds for which a command stays pending.
 */
const takes = 1500

const repo = 'larkfield/app'
/**
 * Offered alike for every online machine that has run the issue. A start is refused unless its
 * repo and name are in this list.
 */
const declared = [
  { repo, name: 'web', label: 'The office pages', start: 'pnpm dev' },
  { repo, name: 'sync', label: 'The sync service', start: 'pnpm sync' },
  { repo, name: 'tiles', label: '', start: 'pnpm tiles' },
]
/** Commands that fail at the first attempt. */
const refusals: Record<string, Pick<Command, 'outcome' | 'error'>> = {
  sync: { outcome: 'failed', error: 'Port 4000 is already in use.' },
  tiles: { outcome: 'expired' },
}

/**
 * Derives a line from its position alone, so reading a log twice gives the same text. Position 0
 * gives a GET of /visits in 12 ms, 7 gives a warning with 907 ms, and 9 gives an error. Position
 * 128 meets both conditions and becomes a warning, as that is tested first.
 */
const request = (at: number) => {
  const path = ['/visits', '/regions/north', '/technicians'][at % 3]
  if (at % 11 === 7) return `WARN  ${path} took ${900 + at} ms`
  if (at % 17 === 9)
    return `ERROR ${path} could not be read\n    at readVisit (api/visits.ts:${40 + at})\n    at handle (api/router.ts:12)`
  return `GET   ${path} 200 in ${12 + ((at * 7) % 40)} ms`
}

/** Generates a log with a line every three seconds, and returns the last 500. */
function logOf({ started_at, ended_at }: Environment, now: string): string {
  // An environment that ran for a minute has 20 entries, and ended_at stops the count. While a
  // restart is pending, the start lies ahead and the count can be negative, which Array.from
  // treats as no entries.
  const count = Math.floor((Date.parse(ended_at ?? now) - Date.parse(started_at)) / 3000)
  const lines = [
    '> pnpm dev',
    'ready in 840 ms',
    ...Array.from({ length: Math.min(count, 500) }, (_, at) => request(at)),
  ]
  // An error entry spans three lines, so the text is joined and split again to make the limit
  // count lines and not entries.
  return `${lines.join('\n').split('\n').slice(-500).join('\n')}\n`
}

/**
 * A command created at 10:00:00.000 finishes at 10:00:01.500.
 */
const finishedAt = ({ created_at }: Command) => new Date(Date.parse(created_at) + takes).toISOString()

/**
 * Turns a stored command into what a client may see at this moment.
 */
function showCommand(store: Store, command: Command): IssueEnvironmentCommand {
  // Both are compared as strings, which follows the order of time as long as the store's clock
  // gives the same ISO format.
  const isDone = finishedAt(command) <= store.now()
  const { outcome = 'succeeded', environment_id = null, error = '' } = command
  const environment = environment_id === null ? undefined : environments.find(store, environment_id)
  // The stored outcome is taken out, because it would give away the result of a pending command.
  // The log is generated at the time of reading, so the same command can return more lines later.
  return {
    ...without(command, 'parent_id', 'revision', 'updated_at', 'outcome'),
    environment_id,
    status: isDone ? outcome : 'pending',
    error: isDone ? error : '',
    completed_at: isDone ? finishedAt(command) : null,
    output: isDone && command.action === 'logs' && environment ? logOf(environment, store.now()) : null,
  }
}

/**
 * Admins control every machine, other members only their own. If the machine no longer exists, no
 * owner matches and only admins remain.
 */
const canControl = (call: WorkspaceCall, runtimeId: string) =>
  atLeast(call, 'admin') || runtimes.find(call.store, runtimeId)?.owner_id === call.userId

/** The latest run of the issue on each online machine. A start uses the code of that run. */
const latestRuns = ({ store }: WorkspaceCall, issueId: string) =>
  store.db
    .all<{ id: string; runtime_id: string }>(
      `SELECT id, runtime_id, max(created_at) FROM tasks WHERE issue_id = ? AND runtime_id IS NOT NULL GROUP BY runtime_id`,
      [issueId],
    )
    .filter(({ runtime_id }) => runtimes.find(store, runtime_id)?.status === 'online')

/** Whether the command changes the environment, unlike one that only reads its log. */
const isControl = ({ action }: IssueEnvironmentCommand) => action !== 'logs'
/**
 * Works on the shown command, since a stored one has no status.
 */
const isPending = ({ status }: IssueEnvironmentCommand) => status === 'pending'

function showEnvironment(call: WorkspaceCall, environment: Environment, orders: IssueEnvironmentCommand[]) {
  // Reading a log is left out, or it would make a running environment look as if it were starting.
  const own = orders.filter((command) => command.environment_id === environment.id && isControl(command))
  const pending = own.find(isPending)
  // Taking the last match as the latest relies on the commands being listed from oldest to newest.
  const origin = own.findLast(({ action }) => action === 'start' || action === 'restart')
  const { state, ended_at = null } = environment
  // The order matters: defaults come first, stored fields replace them, and the values worked out
  // here replace both. After a stop, for example, the record says stopped at once, but this shows
  // running until the command completes.
  return {
    source: 'config',
    kind: 'server',
    url: '',
    local_key: '',
    agent_id: null,
    expires_at: null,
    exit_code: null,
    last_seen_at: call.store.now(),
    ...without(environment, 'parent_id', 'workspace_id', 'revision', 'created_at', 'updated_at'),
    // The previous state stays until the machine has completed the command.
    state: !pending ? state : pending.action === 'stop' ? 'running' : 'starting',
    ended_at: pending ? null : ended_at,
    origin: origin ? { action: origin.action, actor_type: origin.actor_type, actor_id: origin.actor_id } : null,
    pending_action: pending && pending.action !== 'start' ? pending : null,
    last_action: own.findLast((command) => !isPending(command)) ?? null,
    can_control: canControl(call, environment.runtime_id),
    controllable: true,
  }
}

function list(call: WorkspaceCall) {
  const { store } = call
  const issue = findIssue(call, call.params['id'] ?? '')
  // Converted once for all environments, so that they and the starts below are judged on the same
  // commands.
  const orders = commands.list(store, { parentId: issue.id }).map((command) => showCommand(store, command))
  // Starts are listed apart because a failed one has no environment to appear under. One that
  // succeeded shows only through its environment.
  const starts = orders.filter(({ action }) => action === 'start')
  return {
    environments: environments
      .list(store, { parentId: issue.id })
      .map((environment) => showEnvironment(call, environment, orders)),
    configs: latestRuns(call, issue.id).map(({ id, runtime_id }) => ({
      runtime_id,
      task_id: id,
      can_control: canControl(call, runtime_id),
      environments: declared,
    })),
    pending_starts: starts.filter(isPending),
    failed_starts: starts.filter(({ status }) => status === 'failed' || status === 'expired'),
  }
}

type Target = Pick<Command, 'environment_id' | 'runtime_id' | 'task_id' | 'repo' | 'name'>

/**
 * Stores a command and returns it as shown. The right to the machine is checked only here, after
 * the callers may have written the environment, which is why they call it inside a commit.
 */
function order(call: WorkspaceCall, action: string, target: Target, ending: Pick<Command, 'outcome' | 'error'> = {}) {
  const { store, actor } = call
  if (!canControl(call, target.runtime_id)) forbidden('use this machine')
  const issue = findIssue(call, call.params['id'] ?? '')
  const by = { actor_type: actor.type, actor_id: actor.id }
  return showCommand(
    store,
    insert<Command>(call, commands, { parent_id: issue.id, action, ...target, ...by, ...ending }),
  )
}

/** Adds a running environment directly, for simulated runs and the demonstration. */
export const leaveEnvironment = (
  call: Call,
  issueId: string,
  run: { id: string; runtime_id: string; agent_id: string },
  more: Partial<Environment> = {},
): void =>
  void insert<Environment>(call, environments, {
    workspace_id: call.workspace.id,
    parent_id: issueId,
    name: 'web',
    repo,
    url: 'http://localhost:5173/',
    runtime_id: run.runtime_id,
    task_id: run.id,
    agent_id: run.agent_id,
    state: 'running',
    started_at: call.store.now(),
    ...more,
  })

function start(call: WorkspaceCall) {
  const { store, workspace } = call
  const issue = findIssue(call, call.params['id'] ?? '')
  const fields = { task_id: text(1), repo: text(1), name: text(1) }
  const asked = readFields(fields, call.body, true) as Record<keyof typeof fields, string>
  // Only the latest run on each online machine is considered, so the id of an older run finds
  // nothing and is refused.
  const run = latestRuns(call, issue.id).find(({ id }) => id === asked.task_id)
  if (!run || !declared.some((one) => one.repo === asked.repo && one.name === asked.name))
    return refuse(422, 'This run’s machine is off, or its code no longer has this environment.', {
      code: 'environment_unavailable',
    })
  const target = { ...asked, runtime_id: run.runtime_id }
  const refusal = refusals[asked.name]
  // Any earlier command for this name on the issue counts. The first start of sync is therefore
  // stored with its failure, and the second one goes through.
  const wasTried = commands.list(store, { parentId: issue.id }).some(({ name }) => name === asked.name)
  return store.commit(() => {
    if (refusal && !wasTried) return order(call, 'start', target, refusal)
    // Created before the command, which needs its id. It is stored as running, but shown as
    // starting while the command is pending.
    const { id } = insert<Environment>(call, environments, {
      ...target,
      workspace_id: workspace.id,
      parent_id: issue.id,
      started_at: store.now(),
      state: 'running',
      url: 'http://localhost:5173/',
    })
    return order(call, 'start', { ...target, environment_id: id })
  })
}

/**
 * Builds the handler for a command to an existing environment. fieldsOf receives the time of
 * completion and returns what the command changes, which is nothing for logs.
 */
const control =
  (action: string, fieldsOf: (done: string) => Partial<Environment> = () => ({})) =>
  (call: WorkspaceCall) =>
    call.store.commit(() => {
      const held = environments.find(call.store, call.params['environmentId'] ?? '')
      // An unknown environment has no parent_id, so it fails this comparison just like one that
      // belongs to another issue.
      if (held?.parent_id !== findIssue(call, call.params['id'] ?? '').id) return gone('environment')
      // The same span that finishedAt adds, so that the environment's start or end agrees with the
      // command's completion.
      const done = new Date(Date.parse(call.store.now()) + takes).toISOString()
      const {
        id,
        runtime_id,
        task_id,
        repo: of = '',
        name,
      } = change(call, environments, held.id, {
        fields: () => fieldsOf(done),
      })
      return order(call, action, { environment_id: id, runtime_id, task_id, repo: of, name })
    })

const one = '/api/issues/:id/environments/:environmentId'

export const environmentRoutes = [
  inWorkspace('GET /api/issues/:id/environments', list),
  forMembers('POST /api/issues/:id/environments', start),
  forMembers(
    `POST ${one}/stop`,
    control('stop', (done) => ({ state: 'stopped', ended_at: done })),
  ),
  forMembers(
    `POST ${one}/restart`,
    control('restart', (done) => ({ state: 'running', started_at: done, ended_at: undefined, exit_code: null })),
  ),
  forMembers(`POST ${one}/logs`, control('logs')),
  inWorkspace('GET /api/issues/:id/environment-commands/:commandId', (call) => {
    // As with environments, an unknown command and one of another issue get the same answer.
    const command = commands.find(call.store, call.params['commandId'] ?? '')
    const isHere = command?.parent_id === findIssue(call, call.params['id'] ?? '').id
    return isHere ? showCommand(call.store, command) : gone('command')
  }),
]
