/*
 * Builds the past of one autopilot: the autopilot itself, its triggers, then runs and webhook
 * deliveries spread over the last fifty hours. Each run and delivery is written while the store's
 * clock is set back, with ages given in hours before `now`. Triggers come before deliveries,
 * because these refer to the webhook's id. The squad, the project and the issue LRK-471 must
 * already exist.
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
import { deliveries, newWebhookToken, receive, type StoredDelivery } from '../../autopilots/deliveries.ts'
import { insert } from '../../engine/write.ts'
import { findIssue } from '../../issues/issue.ts'
import type { Cast } from './cast.ts'
import { addPastRun, used } from './past-run.ts'
import type { Shelves } from './shelves.ts'

/**
 * Ages in this code are multiples of this, so 0.2 means 12 minutes ago and -1 means an hour from
 * now.
 */
const hour = 3_600_000

const build = (branch: string, result: string) => ({ branch, result, version: '4.13.0', minutes: 12 })
const headers = { 'content-type': 'application/json', 'x-builds-event': 'build', 'user-agent': 'build-server/7' }

/** Adds a squad's autopilot with each kind of trigger, run and delivery. */
export function addAutopilotHistory(cast: Cast, shelves: Shelves, now: Date): void {
  // Ana writes and owns the autopilot, while the workspace is taken from Mira's call. Both calls
  // come from the same cast and so share one workspace.
  const call = cast.as('ana')
  const { store } = call
  const place = { workspace_id: cast.as('mira').workspace.id }
  const at = (ago: number) => new Date(now.getTime() - ago * hour).toISOString()
  const during = (ago: number, work: () => unknown) => store.during({ now: () => at(ago) }, work)

  const autopilot = insert<StoredAutopilot>(call, autopilots, {
    ...place,
    owner_id: call.userId,
    title: 'Look over each build',
    description:
      'Read what went into the build. If something in it needs a note for the stores, write it.\n\n- Two sentences for each change\n- Leave out what no customer can see',
    status: 'active',
    assignee_type: 'squad',
    assignee_id: cast.actor('release').id,
    execution_mode: 'create_issue',
    project_id: shelves.projects.mobile,
    subscribers: (['ana', 'mira'] as const).map((key) => ({ user_type: 'member', user_id: cast.actor(key).id })),
  })
  // Triggers are enabled unless `fields` says otherwise, as the one for the old script does.
  const addTrigger = (fields: Pick<StoredTrigger, 'kind'> & Partial<StoredTrigger>) =>
    insert<StoredTrigger>(call, triggers, { ...place, parent_id: autopilot.id, enabled: true, ...fields })
  // Nine and five o'clock from Monday to Friday. In `readSchedule`, a zone in the expression takes
  // precedence over a separate time zone, so the two should be kept the same.
  const schedule = addTrigger({
    kind: 'schedule',
    cron_expression: 'TZ=Europe/Oslo 0 9,17 * * 1-5',
    timezone: 'Europe/Oslo',
  })
  // `ringDue` finds records by `due_at` alone, so a trigger without it would never ring. The start
  // is worked out with the clock at `now`, and nothing is written if there is no next start.
  during(0, () => {
    const due_at = nextStart(store, schedule, autopilot)
    if (due_at) triggers.update(store, { ...schedule, due_at }, schedule)
  })
  // The filter names the event "build" and the branches "main" and "release". The deliveries below
  // use both a branch that is in this list and one that isn't.
  const webhook = addTrigger({
    kind: 'webhook',
    label: 'Build server',
    webhook_token: newWebhookToken(),
    event_filters: [{ event: 'build', conditions: [{ path: 'branch', op: 'in', values: ['main', 'release'] }] }],
  })
  addTrigger({ kind: 'api', label: 'Old script', enabled: false })

  // Unless told otherwise, a run is a skipped one from the schedule that is completed at the
  // moment it starts.
  const addRun = (ago: number, run: Partial<StoredAutopilotRun>) =>
    during(ago, () =>
      insert<StoredAutopilotRun>(call, autopilotRuns, {
        ...place,
        parent_id: autopilot.id,
        source: 'schedule',
        status: 'skipped',
        completed_at: at(ago),
        ...run,
      }),
    )
  const payload = build('main', 'passed')
  // The task stores the id of its run and the run stores the id of its task, so one of them has to
  // be known before either is written.
  const id = store.newId()
  // The task ends 49.8 hours ago, 12 minutes after the run's start at 50 hours. With a length of
  // 340 seconds, it starts 6 minutes and 20 seconds into the run.
  const task_id = addPastRun(
    call,
    {
      agentId: cast.actor('otis').id,
      source: 'autopilot',
      autopilot_run_id: id,
      trigger_summary: autopilot.title,
    },
    {
      ended: at(49.8),
      seconds: 340,
      steps: [
        ...used('Bash', { command: 'git log 4.12.1..4.13.0 --oneline' }, '14 changes'),
        { type: 'text', content: 'Nothing in it that customers can see.' },
      ],
    },
  )
  addRun(50, {
    id,
    task_id,
    status: 'running',
    source: 'webhook',
    trigger_payload: {
      event: 'build',
      eventPayload: payload,
      request: { receivedAt: at(50), contentType: 'application/json' },
    },
  })
  addRun(33, { status: 'issue_created', issue_id: findIssue(call, 'LRK-471').id })
  // These keep the default status "skipped"; only the reason is added.
  for (const ago of [26, 18, 2])
    addRun(ago, { reason_code: 'already_active', failure_reason: 'An earlier run is still going.' })

  // The defaults describe an accepted delivery of the build on "main", the same payload that the
  // webhook run holds.
  const addDelivery = (ago: number, delivery: Partial<StoredDelivery>) =>
    during(ago, () =>
      insert<StoredDelivery>(call, deliveries, {
        ...place,
        parent_id: autopilot.id,
        trigger_id: webhook.id,
        status: 'dispatched',
        provider: 'builds',
        event: 'build',
        content_type: 'application/json',
        raw_body: JSON.stringify(payload),
        selected_headers: headers,
        response_status: 202,
        response_body: JSON.stringify({ status: 'accepted' }),
        ...delivery,
      }),
    )
  addDelivery(50, { signature_status: 'valid', dedupe_key: 'build-2214', dedupe_source: 'Idempotency-Key' })
  // This one goes through `receive` instead of being inserted ready-made. Its branch "try/new-map"
  // is not among the values of the webhook's filter.
  during(29, () => receive(store, webhook, { body: JSON.stringify(build('try/new-map', 'passed')), headers }))
  addDelivery(20, {
    status: 'rejected',
    signature_status: 'invalid',
    error: 'The signature does not match the body.',
    response_status: 401,
    response_body: JSON.stringify({ error: 'invalid signature' }),
  })
  // Arrived 12 minutes ago, with `available_at` an hour in the future because of the negative age.
  addDelivery(0.2, { status: 'queued', signature_status: 'valid', attempt_count: 3, available_at: at(-1) })
}
