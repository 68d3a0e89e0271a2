/*
 * Defines the stored autopilots, their triggers and their runs, and turns them into what the API
 * returns. Triggers and runs point to their autopilot by parent_id. A trigger's due_at holds its
 * next start and depends on the autopilot's status, so status changes have to go through
 * changeAutopilot, which updates both together. A run that only started a task takes its outcome
 * from that task whenever it is shown. The functions for archived and deleted projects build on
 * changeAutopilot too.
 */
import type {
  Autopilot,
  AutopilotRun,
  AutopilotTrigger,
  WebhookEventFilter,
} from '@quorvel/core/api/endpoints/autopilots.ts'
import { atLeast, type Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { change } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { openStates } from '../runs/task.ts'
import type { Alarmed } from '../schedules/alarms.ts'
import { nextRuns, readSchedule } from '../schedules/cron.ts'

/** A recurring or triggered task for an agent. The creator owns it and can share it with others. */
export interface StoredAutopilot extends Stored {
  workspace_id: string
  owner_id: string
  title: string
  description?: string
  status: 'active' | 'paused' | 'archived'
  /**
   * The value "project_archived" is what pausedWith searches for, so both places have to use the
   * same text.
   */
  pause_reason?: string
  assignee_type: Autopilot['assignee_type']
  assignee_id: string
  execution_mode: 'create_issue' | 'run_only'
  project_id?: string
  subscribers?: Autopilot['subscribers']
  /**
   * User ids. These users may write, but may not manage access.
   */
  collaborators?: string[]
}
export const autopilots = records<StoredAutopilot>('autopilot')

/**
 * The next start is in due_at, which is absent while the trigger has none, for example for
 * webhooks or during a pause.
 */
export interface StoredTrigger extends Alarmed {
  workspace_id: string
  parent_id: string
  /** "api" exists only in old data. New triggers can't use it. */
  kind: 'schedule' | 'webhook' | 'api'
  enabled: boolean
  label?: string
  cron_expression?: string
  timezone?: string
  event_filters?: WebhookEventFilter[]
  /**
   * Part of the webhook's URL, and enough to start the autopilot. showTrigger decides who sees it.
   */
  webhook_token?: string
}
export const triggers = records<StoredTrigger>('autopilot_trigger', 'trigger')

export interface StoredAutopilotRun extends Stored {
  workspace_id: string
  parent_id: string
  /**
   * Can still say "running" after the task has ended. Use showRun for the actual status.
   */
  status: string
  source: string
  task_id?: string
  issue_id?: string
  failure_reason?: string
  reason_code?: string
  completed_at?: string
  trigger_payload?: unknown
}
export const autopilotRuns = records<StoredAutopilotRun>('autopilot_run', 'run')

export const autopilotNews = ({ id }: Pick<StoredAutopilot, 'id'>) => [
  { type: 'autopilot:updated', payload: { autopilot_id: id } },
]

/**
 * Admins and owners of the workspace may manage every autopilot, other members only their own.
 */
export const mayManage = (call: Call, { owner_id }: StoredAutopilot): boolean =>
  atLeast(call, 'admin') || owner_id === call.userId
export const mayWrite = (call: Call, autopilot: StoredAutopilot): boolean =>
  mayManage(call, autopilot) || autopilot.collaborators?.includes(call.userId) === true

/**
 * Newest first. showAutopilot relies on this when it takes the first one as the last run.
 */
export const runsOf = (store: Store, { id }: Pick<StoredAutopilot, 'id'>): StoredAutopilotRun[] =>
  autopilotRuns.list(store, { parentId: id }).toReversed()

/** The status of a run that created no issue is that of its agent's task. */
export function showRun(store: Store, run: StoredAutopilotRun): AutopilotRun {
  // Only a run stored as "running" needs its task. The error is the task's own or, if it has none,
  // "Stopped by" and the name of whoever cancelled it. Without either it is null, because joining
  // text with NULL gives NULL in SQL.
  const task =
    run.status === 'running'
      ? store.db.get<{ status: string; completed_at: string | null; error: string | null }>(
          `SELECT status, completed_at, coalesce(
             document ->> 'error', 'Stopped by ' || (document ->> '$.cancelled_by.name') || '.') AS error
           FROM tasks WHERE id = ?`,
          [run.task_id ?? ''],
        )
      : undefined
  // If the task isn't found, the run keeps its stored status. Once a task has ended, any status
  // other than "completed" is shown as "failed".
  const hasEnded = task && !openStates.includes(task.status)
  return {
    ...without(run, 'workspace_id', 'parent_id', 'trigger_payload', 'revision', 'updated_at'),
    autopilot_id: run.parent_id,
    status: hasEnded ? (task.status === 'completed' ? 'completed' : 'failed') : run.status,
    task_id: run.task_id ?? null,
    issue_id: run.issue_id ?? null,
    triggered_at: run.created_at,
    completed_at: (hasEnded ? task.completed_at : run.completed_at) ?? null,
    failure_reason: run.failure_reason ?? (hasEnded ? task.error : null),
    reason_code: run.reason_code ?? null,
  }
}

export function showAutopilot(call: Call, autopilot: StoredAutopilot): Autopilot {
  const { store } = call
  const held = triggers.list(store, { parentId: autopilot.id })
  const last = runsOf(store, autopilot)[0]
  // Takes out the fields that are renamed or need a default. The API expects null or an empty list
  // where the stored record simply lacks the field. The earliest due_at can be found by sorting
  // text, because ISO times in UTC sort in order of time.
  const { owner_id, description, pause_reason, project_id, subscribers, ...shown } = autopilot
  return {
    ...without(shown, 'collaborators', 'revision'),
    description: description ?? null,
    pause_reason: pause_reason ?? null,
    project_id: project_id ?? null,
    subscribers: subscribers ?? [],
    created_by_type: 'member',
    created_by_id: owner_id,
    last_run_at: last?.created_at ?? null,
    last_run_status: last ? showRun(store, last).status : null,
    next_run_at: held.flatMap(({ due_at }) => due_at ?? []).toSorted()[0] ?? null,
    trigger_kinds: [...new Set(held.map(({ kind }) => kind))],
    can_write: mayWrite(call, autopilot),
    can_manage_access: mayManage(call, autopilot),
  }
}

export const webhookPath = (token: string): string => `/hooks/autopilots/${token}`

/** Returns the webhook's URL only to users who may start the autopilot, because the URL itself is enough to start it. */
export function showTrigger(call: Call, trigger: StoredTrigger, canWrite: boolean): AutopilotTrigger {
  // Taking the token out of the shown fields matters: otherwise it would reach users who may not
  // write. It is added again below, together with the URL, only if there is a path.
  const { webhook_token, due_at, ...shown } = trigger
  const path = webhook_token && canWrite ? webhookPath(webhook_token) : undefined
  return {
    ...without(shown, 'workspace_id', 'parent_id', 'revision'),
    label: trigger.label ?? null,
    cron_expression: trigger.cron_expression ?? null,
    timezone: trigger.timezone ?? null,
    next_run_at: due_at ?? null,
    event_filters: trigger.event_filters ?? [],
    ...(path && { webhook_token, webhook_path: path, webhook_url: `${call.store.baseUrl}${path}` }),
  }
}

/** Throws for an invalid schedule, even if the autopilot is paused. */
export function nextStart(store: Store, trigger: StoredTrigger, autopilot: StoredAutopilot): string | undefined {
  // Webhooks have no time of their own and start when they are called.
  if (trigger.kind !== 'schedule') return undefined
  // Has to come before the check for a pause, so that a schedule such as "0 24 * * *" is refused
  // when it is entered and not only when the autopilot is resumed.
  const schedule = readSchedule(trigger.cron_expression ?? '', trigger.timezone)
  return trigger.enabled && autopilot.status === 'active' ? nextRuns(schedule, store.now())[0] : undefined
}

export function changeAutopilot(call: Call, held: StoredAutopilot, fields: Partial<StoredAutopilot>): StoredAutopilot {
  const { store } = call
  // The autopilot and its triggers change in one commit, so that no trigger keeps a start that
  // contradicts the status.
  return store.commit(() => {
    const next = change(call, autopilots, held.id, { fields: () => fields, announce: autopilotNews })
    // Other changes, such as a new title, leave the planned starts alone.
    if (next.status !== held.status)
      for (const trigger of triggers.list(store, { parentId: held.id })) {
        // Uses the changed autopilot, not the held one. Pausing gives undefined, and resuming
        // counts from the current time, so starts missed in between are dropped.
        const due_at = nextStart(store, trigger, next)
        // Removes the old due_at first, because the spread adds nothing when there is no next
        // start and the old time would remain.
        triggers.update(store, { ...without(trigger, 'due_at'), ...(due_at && { due_at }) }, trigger)
      }
    return next
  })
}

/**
 * Pauses the autopilots of an archived project, because nobody would see their work. They stay paused if the
 * project is restored.
 */
export function pauseAutopilotsOf(call: Call, projectId: string): void {
  // Autopilots that are already paused are skipped and keep their own reason, so pausedWith
  // doesn't list them as paused by the archiving.
  for (const autopilot of autopilots.list(call.store, { workspaceId: call.workspace.id }))
    if (autopilot.project_id === projectId && autopilot.status === 'active')
      changeAutopilot(call, autopilot, { status: 'paused', pause_reason: 'project_archived' })
}
/**
 * Returns the ids of the project's autopilots that carry the reason set by pauseAutopilotsOf. It
 * searches all workspaces, since it gets only a store and no call.
 */
export const pausedWith = (store: Store, projectId: string): string[] =>
  autopilots
    .list(store)
    .filter(({ project_id, pause_reason }) => project_id === projectId && pause_reason === 'project_archived')
    .map(({ id }) => id)

/** Call this when a project is deleted. Its autopilots are kept, but no longer belong to a project. */
export function releaseAutopilotsOf(call: Call, projectId: string): void {
  // The status stays as it is, so active autopilots keep their planned starts. showAutopilot then
  // returns null as the project.
  for (const autopilot of autopilots.list(call.store, { workspaceId: call.workspace.id }))
    if (autopilot.project_id === projectId) changeAutopilot(call, autopilot, { project_id: undefined })
}
