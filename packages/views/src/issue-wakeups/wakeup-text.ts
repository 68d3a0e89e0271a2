import { ApiError } from '@quorvel/core/api/api-error.ts'
import { RUN_END_EVENTS, WAKEUP_EVENT_TYPES, type WakeupEventType } from '@quorvel/core/issue-wakeups/wakeup-events.ts'
import { wakeupState } from '@quorvel/core/issue-wakeups/wakeup-state.ts'
import { formatWakeupDate, formatWakeupTime, isToday } from '@quorvel/core/issue-wakeups/wakeup-time.ts'
import type { Lookup, TextSelector } from '@quorvel/core/lib/use-t.ts'
import { parseCron, type ScheduleConfig } from '@quorvel/core/schedules/schedule-config.ts'
import type { IssueWakeup, WakeupCondition } from '@quorvel/core/types/wakeup.ts'

/** Name lookups for the values in conditions. */
export interface ConditionNames {
  status: (key: string) => string
  label: (id: string) => string | undefined
  property: (
    id: string,
  ) => { name: string; config?: { options?: readonly { id: string; name: string }[] | undefined } } | undefined
  actor: (type: string, id: string) => string
}

interface WakeupTextContext {
  /** Looks up texts of the namespace "issues". */
  t: Lookup
  locale: string
  timeZone: string
  names: ConditionNames
  describeSchedule: (config: ScheduleConfig) => string | null
}

const [MINUTE_MS, HOUR_MS, DAY_MS] = [60_000, 3_600_000, 86_400_000]
const SEPARATOR = ' · '

/** Newer servers may send other values. */
const isOneOf = (known: readonly string[], value: string): boolean => known.includes(value)

const isKnownEvent = (event: string): event is WakeupEventType =>
  (WAKEUP_EVENT_TYPES as readonly string[]).includes(event)

/** Text key of an event: `run_completed` for "task.completed", `labels_changed` for "issue.labels_changed". */
function eventKey(event: WakeupEventType): string {
  const [subject, change] = event.split('.') as [string, string]
  if (subject === 'task') return `run_${change}`
  return subject === 'issue' && change !== 'updated' ? change : `${subject}_${change}`
}

/** All texts that describe wakeup rules. A function returns undefined when there is nothing to show. */
export function createWakeupText({ t, locale, timeZone, names, describeSchedule }: WakeupTextContext) {
  const moment = (value: string): string => {
    const time = formatWakeupTime(value, locale, timeZone)
    const at = Date.parse(value)
    return !Number.isNaN(at) && isToday(at, timeZone) ? t(($) => $.wakeups.today_time, { time }) : time
  }

  const frequency = ({ mode }: Pick<IssueWakeup, 'mode'>): string =>
    mode === 'once' ? t(($) => $.wakeups.once) : t(($) => $.wakeups.continuous)

  const schedule = (rule: IssueWakeup, short = false): string => {
    if (rule.kind === 'cron') {
      const expression = rule.cron_expression ?? ''
      const zone = rule.timezone ?? ''
      return describeSchedule(parseCron(expression, zone)) ?? [expression, zone].join(SEPARATOR)
    }
    if (rule.kind !== 'every') return frequency(rule)
    const seconds = rule.interval_seconds ?? 0
    const form = (key: 'hourly' | 'every_hours' | 'every_seconds'): TextSelector =>
      short ? ($) => $.wakeups.short[key] : ($) => $.wakeups[key]
    if (seconds === 60) return t(($) => $.wakeups.every_minute)
    if (seconds === 3600) return t(form('hourly'))
    if (seconds > 0 && seconds % 3600 === 0) return t(form('every_hours'), { hours: seconds / 3600 })
    if (seconds > 0 && seconds % 60 === 0) return t(($) => $.wakeups.every, { minutes: seconds / 60 })
    return t(form('every_seconds'), { seconds })
  }

  const eventName = (event: string, agent?: string | null): string =>
    isKnownEvent(event)
      ? t(($) => $.wakeups.conditions[eventKey(event)], { agent: agent || t(($) => $.wakeups.agent_subject) })
      : t(($) => $.wakeups.unknown_event, { event })

  const actorName = ({ filter_actor_name, filter_actor_type }: IssueWakeup): string =>
    filter_actor_name ||
    (filter_actor_type === 'member' ? t(($) => $.wakeups.selected_member) : t(($) => $.wakeups.selected_agent))

  const eventCondition = (event: string, rule: IssueWakeup): string => {
    const condition = eventName(event, rule.filter_agent_name)
    const agent = rule.filter_actor_type ? actorName(rule) : rule.filter_agent_name
    return agent && !event.startsWith('task.') ? t(($) => $.wakeups.by_actor, { condition, agent }) : condition
  }

  /** `cond` words the condition as a trigger, `wait` as what the rule waits for. Undefined for a condition that this version doesn't know. */
  const conditionText = (form: 'cond' | 'wait', condition: WakeupCondition): string | undefined => {
    const word = (key: string, variables?: Record<string, unknown>) => t(($) => $.wakeups[form][key], variables)
    switch (condition.type) {
      case 'issue_field':
        switch (condition.field) {
          case 'status':
            return word('status', { status: names.status(condition.value) })
          case 'assignee':
            return word('assignee', { name: names.actor(condition.assignee_type, condition.assignee_id) })
          case 'label':
            return word('label', { label: names.label(condition.label_id) ?? t(($) => $.wakeups.cond.unknown_label) })
          case 'property': {
            const property = names.property(condition.property_id)
            const { value } = condition
            const option = property?.config?.options?.find(({ id }) => id === value)
            return word('property', {
              property: property?.name ?? t(($) => $.wakeups.cond.unknown_property),
              value:
                typeof value === 'boolean'
                  ? value
                    ? t(($) => $.wakeups.cond.checked)
                    : t(($) => $.wakeups.cond.unchecked)
                  : (option?.name ?? String(value)),
            })
          }
          default:
            return undefined
        }
      case 'children_done':
        return condition.stage ? word('children_stage', { stage: condition.stage }) : word('children_all')
      case 'pull_request':
        return word(isOneOf(['merged', 'conflicts'], condition.event) ? `pr_${condition.event}` : 'pr_checks')
      case 'other_issue':
        return word(
          isOneOf(['ended', 'in_review', 'blocked'], condition.state) ? `other_${condition.state}` : 'other_done',
          {
            issue: condition.identifier || t(($) => $.wakeups.cond.another_issue),
          },
        )
      default:
        return undefined
    }
  }

  const condition = (given: WakeupCondition): string =>
    conditionText('cond', given) ?? t(($) => $.wakeups.unknown_event, { event: given.type })
  const conditionWait = (given: WakeupCondition): string =>
    conditionText('wait', given) ?? t(($) => $.wakeups.waiting_event)

  const trigger = (rule: IssueWakeup, short = false): string => {
    if (rule.condition) return condition(rule.condition)
    if (rule.kind === 'every' || rule.kind === 'cron') return schedule(rule, short)
    if (rule.kind === 'at') {
      const time = rule.next_fire_at && moment(rule.next_fire_at)
      if (!time) return short ? t(($) => $.wakeups.short.scheduled_time) : t(($) => $.wakeups.scheduled_time)
      return short ? t(($) => $.wakeups.short.at_time, { time }) : t(($) => $.wakeups.at_time, { time })
    }
    const run =
      rule.filter_task_id && SEPARATOR + t(($) => $.wakeups.specific_run, { id: rule.filter_task_id.slice(0, 8) })
    const others = rule.event_types.length - 1
    return [eventCondition(rule.event_types[0] ?? '', rule), run, others > 0 && ` +${others}`].filter(Boolean).join('')
  }

  const waiting = (rule: IssueWakeup): string => {
    const { event_types: events } = rule
    if (rule.condition) return conditionWait(rule.condition)
    if (rule.kind !== 'event')
      return rule.next_fire_at
        ? t(($) => $.wakeups.wait.time, { time: moment(rule.next_fire_at), agent: rule.agent_name })
        : schedule(rule)
    if (events.length === 1 && events[0] === 'comment.created')
      return rule.filter_actor_type
        ? t(($) => $.wakeups.wait.reply_from, { name: actorName(rule) })
        : t(($) => $.wakeups.wait.reply_any)
    if (events.length > 0 && events.every((event) => (RUN_END_EVENTS as readonly string[]).includes(event)))
      return rule.filter_agent_name
        ? t(($) => $.wakeups.wait.run_end, { agent: rule.filter_agent_name })
        : t(($) => $.wakeups.wait.run_end_any)
    return t(($) => $.wakeups.waiting_event)
  }

  const state = (rule: IssueWakeup, closed = false): string => {
    const name = wakeupState(rule, closed)
    return name === 'scheduled' && rule.next_fire_at
      ? t(($) => $.wakeups.next_at, { time: moment(rule.next_fire_at) })
      : t(($) => $.wakeups.rule_states[name])
  }

  const remaining = (value: string, now = Date.now()): string | undefined => {
    const left = Date.parse(value) - now
    if (Number.isNaN(left) || left <= 0) return undefined
    const days = Math.floor(left / DAY_MS)
    const hours = Math.floor((left % DAY_MS) / HOUR_MS)
    if (days >= 3) return t(($) => $.wakeups.remaining_days, { days })
    if (days >= 1) return t(($) => $.wakeups.remaining_days_hours, { days, hours })
    if (hours >= 1) return t(($) => $.wakeups.remaining_hours, { hours })
    return t(($) => $.wakeups.remaining_minutes, { minutes: Math.ceil(left / MINUTE_MS) })
  }

  const ending = (rule: IssueWakeup): string | undefined => {
    if (!rule.enabled || !rule.expires_at) return undefined
    return rule.kind === 'event' || rule.expiry_seconds
      ? remaining(rule.expires_at)
      : t(($) => $.wakeups.until_date, { date: formatWakeupDate(rule.expires_at, locale, timeZone) })
  }

  /** The line below a rule. `omitAgent` leaves out the agent that it wakes. */
  const summary = (rule: IssueWakeup, closed = false, omitAgent = false): string => {
    const repeats = rule.kind === 'every' || rule.kind === 'cron'
    return [
      !omitAgent && t(($) => $.wakeups.wake_agent, { agent: rule.agent_name }),
      repeats ? state(rule, closed) : frequency(rule),
      !repeats && !rule.enabled && state(rule, closed),
      !closed && ending(rule),
    ]
      .filter(Boolean)
      .join(SEPARATOR)
  }

  const expiry = (rule: IssueWakeup): string | undefined => {
    if (!rule.expires_at) return undefined
    if (rule.timed_out_at) return t(($) => $.wakeups.expiry_timed_out, { time: moment(rule.timed_out_at) })
    return [
      t(($) => $.wakeups.expiry_at, { time: moment(rule.expires_at) }),
      rule.on_timeout === 'wake'
        ? t(($) => $.wakeups.timeout_then_wake, { agent: rule.agent_name })
        : t(($) => $.wakeups.timeout_then_end),
    ].join(SEPARATOR)
  }

  const source = ({ created_by_name: name, created_by_agent, source_agent_name }: IssueWakeup): string =>
    created_by_agent
      ? t(($) => $.wakeups.source_agent, {
          agent: source_agent_name || t(($) => $.wakeups.source_agent_unknown),
          name: name ?? '',
        })
      : t(($) => $.wakeups.source_member, { name: name ?? '' })

  type Paused = Pick<IssueWakeup, 'paused_reason' | 'max_fires' | 'fire_count'>
  const pauseText = (form: 'paused' | 'paused_reason', { paused_reason: reason, max_fires, fire_count }: Paused) => {
    if (reason === 'max_fires') return t(($) => $.wakeups[form].max_fires, { count: max_fires ?? fire_count ?? 0 })
    return reason === 'loop' || reason === 'rate' ? t(($) => $.wakeups[form][reason]) : undefined
  }

  const fires = ({ mode, fire_count: count = 0, max_fires: max }: IssueWakeup): string | undefined => {
    if (mode !== 'continuous' || (!count && !max)) return undefined
    return max ? t(($) => $.wakeups.detail.fires_max, { count, max }) : t(($) => $.wakeups.detail.fires, { count })
  }

  return {
    trigger,
    schedule,
    frequency,
    eventName,
    eventCondition,
    actorName,
    condition,
    conditionWait,
    waiting,
    state,
    summary,
    ending,
    remaining,
    expiry,
    source,
    /** Returns a full sentence that tells why the rule is paused. */
    paused: (rule: Paused) => pauseText('paused', rule),
    /** Returns only the reason, for use within a sentence. */
    pausedReason: (rule: Paused) => pauseText('paused_reason', rule),
    fires,
    runState: (status: string | null | undefined): string =>
      status ? t(($) => $.wakeups.run_states[status], { defaultValue: status }) : t(($) => $.wakeups.no_run),
    error(failure: unknown, fallback: string): string {
      const status = failure instanceof ApiError ? failure.status : undefined
      if (status === 403) return t(($) => $.wakeups.permission_error)
      return status === 409 ? t(($) => $.wakeups.conflict_error) : fallback
    },
  }
}

export type WakeupText = ReturnType<typeof createWakeupText>
