import {
  autopilotNews,
  autopilotRuns,
  autopilots,
  changeAutopilot,
  mayManage,
  mayWrite,
  nextStart,
  runsOf,
  showAutopilot,
  showRun,
  showTrigger,
  type StoredAutopilot,
  type StoredTrigger,
  triggers,
} from '../autopilots/autopilots.ts'
import { deliveries, newWebhookToken, receive, showDelivery, triggerOf } from '../autopilots/deliveries.ts'
import { start } from '../autopilots/start.ts'
import type { OpenCall, WorkspaceCall } from '../engine/call.ts'
import { flag, initially, list, oneOf, optional, readFields, record, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { membershipOf } from '../engine/people.ts'
import type { Records, Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forMembers, open } from '../engine/routes.ts'
import { change, insert, remove } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { checkStart, workerOf } from '../runs/runs.ts'
import { nextRuns, readSchedule, UnreadableSchedule } from '../schedules/cron.ts'

const fields = {
  title: text(1, 200),
  description: optional(text(0, 50_000)),
  project_id: optional(text(1)),
  assignee_type: oneOf('agent', 'squad'),
  assignee_id: text(1),
  execution_mode: initially('create_issue', oneOf('create_issue', 'run_only')),
  subscribers: optional(list(record)),
  status: initially('active', oneOf('active', 'paused')),
}

function found(call: WorkspaceCall, may?: (call: WorkspaceCall, held: StoredAutopilot) => boolean): StoredAutopilot {
  const held = findHere(call, autopilots)
  return may && !may(call, held) ? forbidden('change this autopilot') : held
}

/** Returns a trigger, run or delivery from the path, if it belongs to the autopilot. */
function partOf<T extends Stored>(call: WorkspaceCall, of: Records<T>, key: string, autopilot: StoredAutopilot): T {
  const held = of.find(call.store, call.params[key] ?? '')
  return held?.parent_id === autopilot.id ? held : gone(of.noun)
}

function checkAssignee(
  call: WorkspaceCall,
  { assignee_type, assignee_id }: Partial<StoredAutopilot>,
  held?: StoredAutopilot,
) {
  if (!assignee_id || assignee_id === held?.assignee_id) return
  const worker = workerOf(call, assignee_type ?? 'agent', assignee_id)
  if (worker) checkStart(call, worker.agentId)
  else refuse(422, 'This agent or squad is no longer there.', { code: 'target_unavailable' })
}

function update(call: WorkspaceCall) {
  const held = found(call, mayWrite)
  const input = readFields(fields, call.body, false) as Partial<StoredAutopilot>
  checkAssignee(call, { assignee_type: held.assignee_type, ...input }, held)
  return showAutopilot(
    call,
    changeAutopilot(call, held, { ...input, ...(input.status && { pause_reason: undefined }) }),
  )
}

const triggerFields = {
  cron_expression: optional(text(1)),
  timezone: optional(text(1)),
  label: optional(text(0, 100)),
  enabled: initially(true, flag),
  event_filters: optional(list(record)),
}

/** Stores a trigger and calculates when it is due next. */
function settle(call: WorkspaceCall, autopilot: StoredAutopilot, trigger: StoredTrigger): StoredTrigger {
  try {
    const due_at = nextStart(call.store, trigger, autopilot)
    return { ...without(trigger, 'due_at'), ...(due_at && { due_at }) }
  } catch (error) {
    if (error instanceof UnreadableSchedule) refuse(400, error.message, { code: 'invalid_schedule' })
    throw error
  }
}

function createTrigger(call: WorkspaceCall) {
  const autopilot = found(call, mayWrite)
  const input = readFields(
    { ...triggerFields, kind: oneOf('schedule', 'webhook') },
    call.body,
    true,
  ) as unknown as StoredTrigger
  const place = { workspace_id: call.workspace.id, parent_id: autopilot.id }
  const token = input.kind === 'webhook' && { webhook_token: newWebhookToken() }
  const trigger = settle(call, autopilot, { ...input, ...place, ...token })
  return showTrigger(
    call,
    insert<StoredTrigger>(call, triggers, trigger, () => autopilotNews(autopilot)),
    true,
  )
}

function editTrigger(call: WorkspaceCall, fieldsOf: () => Partial<StoredTrigger>) {
  const autopilot = found(call, mayWrite)
  const changed = change(call, triggers, partOf(call, triggers, 'triggerId', autopilot).id, {
    fields: (held) => ({ due_at: undefined, ...settle(call, autopilot, { ...held, ...fieldsOf() }) }),
    announce: () => autopilotNews(autopilot),
  })
  return showTrigger(call, changed, true)
}

function setAccess(call: WorkspaceCall, on: boolean) {
  const userId = call.params['userId'] ?? ''
  if (on && !membershipOf(call.store, call.workspace.id, userId))
    refuse(422, 'This person is not in the workspace.', { code: 'not_a_member' })
  const held = found(call, mayManage)
  const others = (held.collaborators ?? []).filter((id) => id !== userId)
  changeAutopilot(call, held, { collaborators: on ? [...others, userId] : others })
}

function previewSchedule({ store, query }: WorkspaceCall) {
  try {
    const schedule = readSchedule(query.get('expr') ?? '', query.get('tz') ?? 'UTC')
    return { valid: true, error: null, next_runs: nextRuns(schedule, store.now(), 3) }
  } catch (error) {
    if (error instanceof UnreadableSchedule) return { valid: false, error: error.message, next_runs: [] }
    throw error
  }
}

const keptHeaders = /^(content-type|user-agent|x-(?!forwarded)[\w-]*(event|delivery|id)[\w-]*)$/

/** Needs no session, because whoever knows the secret URL may call it. */
async function webhook({ store, params, request }: OpenCall) {
  const trigger = triggerOf(store, params['token'] ?? '')
  if (!trigger || !request) return gone('webhook')
  const headers = Object.fromEntries([...request.headers].filter(([name]) => keptHeaders.test(name)))
  const key = request.headers.get('idempotency-key') ?? undefined
  const { response_body } = receive(store, trigger, { body: await request.text(), headers, key })
  return new Response(response_body, { status: 202, headers: { 'Content-Type': 'application/json' } })
}

export const autopilotRoutes = [
  forMembers('GET /api/autopilots', (call) => {
    const all = autopilots.list(call.store, { workspaceId: call.workspace.id })
    return { autopilots: all.map((autopilot) => showAutopilot(call, autopilot)), total: all.length }
  }),
  forMembers('POST /api/autopilots', (call) => {
    const input = readFields(fields, call.body, true) as unknown as StoredAutopilot
    checkAssignee(call, input)
    const place = { workspace_id: call.workspace.id, owner_id: call.userId }
    return showAutopilot(call, insert<StoredAutopilot>(call, autopilots, { ...input, ...place }, autopilotNews))
  }),
  forMembers('GET /api/autopilots/cron-preview', previewSchedule),
  forMembers('GET /api/autopilots/:id', (call) => {
    const held = found(call)
    return {
      autopilot: showAutopilot(call, held),
      triggers: triggers
        .list(call.store, { parentId: held.id })
        .map((trigger) => showTrigger(call, trigger, mayWrite(call, held))),
      collaborators: (held.collaborators ?? []).map((user_id) => ({ user_id })),
    }
  }),
  forMembers('PATCH /api/autopilots/:id', update),
  forMembers('DELETE /api/autopilots/:id', (call) =>
    call.store.commit(() => {
      const held = found(call, mayWrite)
      for (const part of [triggers, autopilotRuns, deliveries])
        for (const one of part.list(call.store, { parentId: held.id })) part.remove(call.store, one as never)
      remove(call, autopilots, held.id, { announce: autopilotNews })
    }),
  ),
  forMembers('POST /api/autopilots/:id/trigger', (call) =>
    showRun(call.store, start(call, found(call, mayWrite), 'manual')),
  ),
  forMembers('GET /api/autopilots/:id/runs', (call) =>
    runsOf(call.store, found(call)).map((run) => showRun(call.store, run)),
  ),
  forMembers('GET /api/autopilots/:id/runs/:runId', (call) => {
    const run = partOf(call, autopilotRuns, 'runId', found(call))
    return { ...showRun(call.store, run), trigger_payload: run.trigger_payload ?? null }
  }),

  forMembers('POST /api/autopilots/:id/triggers', createTrigger),
  forMembers('PATCH /api/autopilots/:id/triggers/:triggerId', (call) =>
    editTrigger(call, () => readFields(triggerFields, call.body, false)),
  ),
  forMembers('POST /api/autopilots/:id/triggers/:triggerId/rotate', (call) =>
    editTrigger(call, () => ({ webhook_token: newWebhookToken() })),
  ),
  forMembers('DELETE /api/autopilots/:id/triggers/:triggerId', (call) => {
    const held = found(call, mayWrite)
    remove(call, triggers, partOf(call, triggers, 'triggerId', held).id, { announce: () => autopilotNews(held) })
  }),
  forMembers('PUT /api/autopilots/:id/collaborators/:userId', (call) => setAccess(call, true)),
  forMembers('DELETE /api/autopilots/:id/collaborators/:userId', (call) => setAccess(call, false)),

  forMembers('GET /api/autopilots/:id/deliveries', (call) => {
    const all = deliveries.list(call.store, { parentId: found(call).id }).toReversed()
    const offset = Number(call.query.get('offset')) || 0
    const page = all.slice(offset, offset + (Number(call.query.get('limit')) || 50))
    return { deliveries: page.map((delivery) => showDelivery(delivery, false)), total: all.length }
  }),
  forMembers('GET /api/autopilots/:id/deliveries/:deliveryId', (call) =>
    showDelivery(partOf(call, deliveries, 'deliveryId', found(call, mayWrite)), true),
  ),
  forMembers('POST /api/autopilots/:id/deliveries/:deliveryId/replay', (call) => {
    const delivery = partOf(call, deliveries, 'deliveryId', found(call, mayWrite))
    if (delivery.status === 'queued' || delivery.status === 'rejected')
      refuse(409, 'This delivery cannot be processed again.', { code: `delivery_${delivery.status}` })
    const trigger = triggers.find(call.store, delivery.trigger_id) ?? gone('webhook')
    const key = call.request?.headers.get('idempotency-key') ?? undefined
    const { raw_body: body, selected_headers: headers, id: replayOf } = delivery
    return showDelivery(receive(call.store, trigger, { body, headers, replayOf, key }), false)
  }),
  open('POST /hooks/autopilots/:token', webhook),
]
