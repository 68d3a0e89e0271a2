/*
 * Seeds recurring agent work from a table of jobs. Each job becomes an autopilot with one trigger,
 * then gets its past runs, and the presence of a cron expression decides between a schedule and a
 * webhook. Rows are inserted in the order in which they refer to each other: autopilot, trigger,
 * task, run. Webhook jobs also get one delivery, and further history is added after all jobs are
 * in place.
 */
import {
  autopilotRuns,
  autopilots,
  nextStart,
  type StoredAutopilot,
  type StoredAutopilotRun,
  type StoredTrigger,
  triggers,
} from '../../autopilots/autopilots.ts'
import { newWebhookToken, receive } from '../../autopilots/deliveries.ts'
import { insert } from '../../engine/write.ts'
import { addAutopilotHistory } from './autopilot-history.ts'
import type { Cast } from './cast.ts'
import { addPastRun, used } from './past-run.ts'
import type { AgentKey, PersonKey } from './people.ts'
import type { Shelves } from './shelves.ts'

const hour = 3_600_000

interface Job {
  title: string
  by: PersonKey
  agent: AgentKey
  text: string
  /**
   * Without it the job starts by webhook, creates an issue when it runs and belongs to the mobile
   * project; with it the job only runs, and belongs to dispatch.
   */
  cron?: string
  /** The past runs: hours ago, the result, and the error if it failed. */
  ran?: [ago: number, did: string, failed?: string][]
  /**
   * The reason for a pause. Its presence alone makes the autopilot paused.
   */
  pause?: string
}

const jobs: Job[] = [
  {
    title: 'Phones at night',
    by: 'priya',
    agent: 'pico',
    cron: '0 2 * * *',
    text: 'Run the whole test suite on the four slowest phones. Write down what got slower by more than 10 %, and nothing else.',
    ran: [
      [79, '848 passed. The map opens 14 % slower on the Nokia.'],
      [55, '848 passed, nothing got slower.'],
      [31, '', 'The Nokia did not answer. Somebody has taken its cable.'],
      [7, '851 passed, nothing got slower.'],
    ],
  },
  {
    title: 'What the servers cost',
    by: 'samuel',
    agent: 'atlas',
    cron: '0 8 * * 1',
    text: 'Compare the bill of the last seven days with the week before. If something rose by more than 5 %, say what and why.',
    ran: [
      [243, 'Up by 2 %, as every October.'],
      [99, 'Down by 19 %: the old photos moved to cheaper storage.'],
      [75, '', 'The provider asks somebody to sign in again before it shows the bill.'],
    ],
  },
  {
    title: 'Read new crash reports',
    by: 'tomas',
    agent: 'fern',
    text: 'Find out whether we know this crash. If so, add the report to its issue; if not, write one with the shortest way to see it.',
  },
  {
    title: 'Friday summary for customers',
    by: 'mira',
    agent: 'otis',
    cron: '0 15 * * 5',
    text: 'What is new this week, in five lines a customer would enjoy.',
    pause: 'agent_runtime_required',
  },
]

/**
 * The workspace is read through mira's call, whoever owns the job.
 */
const place = (cast: Cast) => ({ workspace_id: cast.as('mira').workspace.id })

/**
 * Works as the person named in the job, who thereby owns the autopilot. Past runs default to an
 * empty list, so a job without them just skips that loop.
 */
function addJob(cast: Cast, shelves: Shelves, now: Date, { title, by, agent, text, cron, ran = [], pause }: Job) {
  const call = cast.as(by)
  const { store } = call
  const at = (ago: number) => new Date(now.getTime() - ago * hour).toISOString()
  const agentId = cast.actor(agent).id
  const autopilot = insert<StoredAutopilot>(call, autopilots, {
    ...place(cast),
    owner_id: call.userId,
    title,
    description: text,
    status: pause ? 'paused' : 'active',
    ...(pause && { pause_reason: pause }),
    assignee_type: 'agent',
    assignee_id: agentId,
    execution_mode: cron ? 'run_only' : 'create_issue',
    project_id: shelves.projects[cron ? 'dispatch' : 'mobile'],
  })
  // The zone is written both into the expression and beside it: '0 2 * * *' is stored as
  // 'TZ=Europe/Oslo 0 2 * * *', two at night in Oslo.
  const trigger = insert<StoredTrigger>(call, triggers, {
    ...place(cast),
    parent_id: autopilot.id,
    enabled: true,
    ...(cron
      ? { kind: 'schedule', cron_expression: `TZ=Europe/Oslo ${cron}`, timezone: 'Europe/Oslo' }
      : {
          kind: 'webhook',
          label: 'Crash reporter',
          webhook_token: newWebhookToken(),
          event_filters: [{ event: 'crash' }],
        }),
  })
  // The clock is pinned to the seed's time, so the next start is counted from there.
  store.during({ now: () => now.toISOString() }, () => {
    // Needs the stored trigger and autopilot, so it can't be part of the insert above. If there is
    // no next start, the trigger stays as it was inserted.
    const due_at = nextStart(store, trigger, autopilot)
    if (due_at) triggers.update(store, { ...trigger, due_at }, trigger)
  })
  for (const [ago, did, failed] of ran) {
    // The task and the run point at each other, so the id of the run is made first, given to the
    // task, and then used for the run itself.
    const id = store.newId()
    // The remainder by seven varies the lengths: a run 79 hours ago leaves 2 and lasts 620
    // seconds, one 7 hours ago leaves 0 and lasts 500.
    const task_id = addPastRun(
      call,
      { agentId, source: 'autopilot', autopilot_run_id: id, trigger_summary: title },
      {
        ended: at(ago),
        seconds: 500 + (ago % 7) * 60,
        steps: failed
          ? [{ type: 'error', content: failed }]
          : [...used('Bash', { command: 'report' }, did), { type: 'text', content: did }],
        ...(failed && { failed }),
      },
    )
    const run = { id, ...place(cast), parent_id: autopilot.id, source: 'schedule', status: 'running', task_id }
    // The extra 0.2 hours date the run twelve minutes before the end of its task.
    store.during({ now: () => at(ago + 0.2) }, () => insert<StoredAutopilotRun>(call, autopilotRuns, run))
  }
  // The header names a 'heartbeat' while the trigger's filter lists just 'crash'.
  if (!cron)
    // A delivery that passes the filter would create an issue, so this one is rejected by it.
    store.during({ now: () => at(5) }, () =>
      receive(store, trigger, {
        body: JSON.stringify({ build: '4.12.1', uptime: 86_400, note: 'Weekly self-test' }),
        headers: {
          'content-type': 'application/json',
          'x-crashes-event': 'heartbeat',
          'user-agent': 'crash-reporter/3',
        },
      }),
    )
}

/** Adds autopilots with their history. */
export function addStandingWork(cast: Cast, shelves: Shelves, now: Date): void {
  for (const job of jobs) addJob(cast, shelves, now, job)
  addAutopilotHistory(cast, shelves, now)
}
