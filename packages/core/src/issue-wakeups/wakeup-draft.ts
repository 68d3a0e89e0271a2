import type { CreateIssueWakeupInput } from '../api/endpoints/wakeups.ts'
import { dateOnlyToLocalDate, toDateOnly } from '../lib/dates.ts'
import type { WakeupCondition } from '../types/wakeup.ts'
import { RUN_END_EVENTS, type WakeupEventType } from './wakeup-events.ts'

export const WAKEUP_WAIT_DAYS = [1, 3, 7, 30] as const
export const WAKEUP_MAX_FIRES = [5, 10, 20, 50] as const
const MAX_INSTRUCTION_BYTES = 12_000

export type WakeupChoice =
  | 'at'
  | 'recurring'
  | 'reply'
  | 'field'
  | 'run_end'
  | 'children'
  | 'pull_request'
  | 'other_issue'
  | 'custom'

interface Reference<Type extends string> {
  type: Type
  /** The user id of a member. */
  id: string
}

type ConditionOf<Type extends WakeupCondition['type']> = Extract<WakeupCondition, { type: Type }>

/** State of the form for a new wakeup. Fields that the chosen condition doesn't use keep their values. */
export interface WakeupDraft {
  condition: WakeupChoice | null
  atPreset: '10m' | '1h' | 'tomorrow' | 'custom'
  /** YYYY-MM-DDTHH:MM in the time zone of this machine. */
  atCustom: string
  recurrence: 'hourly' | 'daily' | 'weekdays'
  /** The last day, YYYY-MM-DD. */
  until: string
  /** The only author whose reply counts. */
  replyActor: Reference<'member' | 'agent'> | null
  /** The only agent whose runs count. Empty for any agent. */
  runAgentId: string
  events: WakeupEventType[]
  field: 'status' | 'assignee' | 'label' | 'property'
  /** A status key, or the id of a label or property. */
  fieldTarget: string
  fieldValue: string
  assignee: Reference<'member' | 'agent' | 'squad'> | null
  /** Null for all sub-issues. */
  stage: number | null
  prEvent: ConditionOf<'pull_request'>['event']
  otherIssue: { id: string; identifier: string } | null
  otherState: ConditionOf<'other_issue'>['state']
  maxFires: number
  agentId: string
  instruction: string
  mode: 'once' | 'continuous'
  waitDays: number
  onTimeout: 'wake' | 'end'
  /** Time zone of the daily and weekday schedules. */
  timezone: string
}

export function emptyWakeupDraft(agentId: string, timezone: string, now = new Date()): WakeupDraft {
  const inAWeek = new Date(now)
  inAWeek.setDate(now.getDate() + 7)
  return {
    condition: null,
    atPreset: '1h',
    atCustom: '',
    recurrence: 'daily',
    until: toDateOnly(inAWeek),
    replyActor: null,
    runAgentId: '',
    events: [],
    field: 'status',
    fieldTarget: '',
    fieldValue: '',
    assignee: null,
    stage: null,
    prEvent: 'checks_finished',
    otherIssue: null,
    otherState: 'done',
    maxFires: 20,
    agentId,
    instruction: '',
    mode: 'once',
    waitDays: 7,
    onTimeout: 'wake',
    timezone,
  }
}

/** Whether the wakeup waits for an event instead of a time. Such a wakeup also has a deadline. */
export const isEventCondition = (choice: WakeupChoice | null): boolean =>
  choice !== null && choice !== 'at' && choice !== 'recurring'

/** Whether the rule would wake the issue's assignee on members' comments, which start that agent anyway. */
export function wakesAssigneeOnComments(
  { condition, agentId, replyActor, events }: WakeupDraft,
  assigneeAgentId: string | undefined,
): boolean {
  if (!assigneeAgentId || agentId !== assigneeAgentId) return false
  return condition === 'reply'
    ? replyActor?.type !== 'agent'
    : condition === 'custom' && events.includes('comment.created')
}

/** Converts the typed text to the type of the property. */
export function propertyConditionValue(type: string | undefined, text: string): string | number | boolean {
  if (type === 'checkbox') return text === 'true'
  const number = Number(text)
  return type === 'number' && text.trim() !== '' && Number.isFinite(number) ? number : text
}

const isValidInstruction = (trimmed: string): boolean => trimmed !== '' && !isInstructionTooLong(trimmed)
export const isInstructionTooLong = (trimmed: string): boolean =>
  new TextEncoder().encode(trimmed).length > MAX_INSTRUCTION_BYTES

export type WakeupDraftError =
  | 'missing_condition'
  | 'missing_agent'
  | 'instruction_invalid'
  | 'future_time'
  | 'until_future'
  | 'missing_value'
  | 'missing_issue'
  | 'missing_events'

/** The condition object of the request. Undefined for choices that send event types instead. */
function platformCondition(draft: WakeupDraft, propertyType?: string): WakeupCondition | WakeupDraftError | undefined {
  const { field, fieldTarget, fieldValue, assignee, stage, otherIssue } = draft
  switch (draft.condition) {
    case 'field': {
      const type = 'issue_field'
      if (field === 'assignee')
        return assignee ? { type, field, assignee_type: assignee.type, assignee_id: assignee.id } : 'missing_value'
      if (!fieldTarget) return 'missing_value'
      if (field === 'status') return { type, field, value: fieldTarget }
      if (field === 'label') return { type, field, label_id: fieldTarget }
      const value = fieldValue.trim()
      return value
        ? { type, field, property_id: fieldTarget, value: propertyConditionValue(propertyType, value) }
        : 'missing_value'
    }
    case 'children':
      return { type: 'children_done', ...(stage !== null && { stage }) }
    case 'pull_request':
      return { type: 'pull_request', event: draft.prEvent }
    case 'other_issue':
      return otherIssue ? { type: 'other_issue', issue_id: otherIssue.id, state: draft.otherState } : 'missing_issue'
    default:
      return undefined
  }
}

function firingTime({ atPreset, atCustom }: WakeupDraft, now: Date): Date {
  if (atPreset === '10m') return new Date(now.getTime() + 600_000)
  if (atPreset === '1h') return new Date(now.getTime() + 3_600_000)
  if (atPreset === 'tomorrow') return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 9)
  return new Date(atCustom)
}

/** Whether a time is in the future. False for an invalid date too, because comparing with `NaN` is false. */
const isInFuture = (time: Date | undefined, now: Date): time is Date =>
  time !== undefined && time.getTime() > now.getTime()

/** The request for a new rule, or the first error of the draft. */
export function buildWakeupInput(
  draft: WakeupDraft,
  now = new Date(),
  propertyType?: string,
): CreateIssueWakeupInput | WakeupDraftError {
  const { condition: choice, agentId, replyActor, runAgentId, events } = draft
  if (!choice) return 'missing_condition'
  if (!agentId) return 'missing_agent'
  const instruction = draft.instruction.trim()
  if (!isValidInstruction(instruction)) return 'instruction_invalid'
  const common = { agent_id: agentId, instruction }

  if (choice === 'at') {
    const at = firingTime(draft, now)
    return isInFuture(at, now) ? { ...common, kind: 'at', mode: 'once', at: at.toISOString() } : 'future_time'
  }
  if (choice === 'recurring') {
    const end = dateOnlyToLocalDate(draft.until)
    end?.setHours(23, 59, 59, 0)
    if (!isInFuture(end, now)) return 'until_future'
    const repeats = { ...common, mode: 'continuous', expires_at: end.toISOString() } as const
    if (draft.recurrence === 'hourly') return { ...repeats, kind: 'every', interval_seconds: 3600 }
    const cron_expression = draft.recurrence === 'daily' ? '0 9 * * *' : '0 9 * * 1-5'
    return { ...repeats, kind: 'cron', cron_expression, timezone: draft.timezone }
  }

  const waits = {
    ...common,
    kind: 'event',
    mode: draft.mode,
    expires_in_seconds: draft.waitDays * 86_400,
    on_timeout: draft.onTimeout,
    ...(draft.mode === 'continuous' && { max_fires: draft.maxFires }),
  } as const
  const condition = platformCondition(draft, propertyType)
  if (typeof condition === 'string') return condition
  if (condition) return { ...waits, condition }
  if (choice === 'reply')
    return {
      ...waits,
      event_types: ['comment.created'],
      ...(replyActor && { filter_actor_type: replyActor.type, filter_actor_id: replyActor.id }),
    }
  if (choice === 'run_end')
    return { ...waits, event_types: [...RUN_END_EVENTS], ...(runAgentId && { filter_agent_id: runAgentId }) }
  return events.length > 0 ? { ...waits, event_types: events } : 'missing_events'
}
