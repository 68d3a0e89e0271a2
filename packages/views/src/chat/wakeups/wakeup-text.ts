import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { useMemo } from 'react'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS

/**
 * Formats the time until a date, such as "in 3 hours" or "tomorrow". Returns an empty text if the date is missing or
 * invalid.
 */
export function relativeTime(locale: string, iso: string | null | undefined, at: number): string {
  const distance = Date.parse(iso ?? '') - at
  if (Number.isNaN(distance)) return ''
  const format = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' })
  if (Math.abs(distance) < HOUR_MS) return format.format(Math.round(distance / MINUTE_MS), 'minute')
  if (Math.abs(distance) < 48 * HOUR_MS) return format.format(Math.round(distance / HOUR_MS), 'hour')
  return format.format(Math.round(distance / (24 * HOUR_MS)), 'day')
}

/** Whether a wakeup will expire soon. Always false for reminders, because they don't expire. */
export function isWakeupRunningOut({ status, kind, expires_at, created_at }: ChatWakeup, at: number): boolean {
  const end = Date.parse(expires_at ?? '')
  if (status !== 'active' || kind === 'at' || Number.isNaN(end)) return false
  const left = end - at
  const whole = end - Date.parse(created_at ?? '')
  return left < 30 * MINUTE_MS || (whole > 0 && left < whole * 0.2)
}

/**
 * Returns the state of the run that the wakeup has started. Returns undefined if the run was successful or if there is
 * none.
 */
export function wakeupReportState(wakeup: ChatWakeup): 'running' | 'failed' | 'waiting' | undefined {
  const { status, last_task_id, last_task_status } = wakeup
  if ((status !== 'fired' && status !== 'expired') || !last_task_id) return undefined
  if (last_task_status === undefined || last_task_status === '' || last_task_status === 'completed') return undefined
  if (last_task_status === 'running') return 'running'
  return last_task_status === 'failed' || last_task_status === 'cancelled' ? 'failed' : 'waiting'
}

const explainedEnds: readonly (string | null | undefined)[] = ['permission_revoked', 'access_lost', 'dispatch_failed']

export interface WakeupText {
  status: (wakeup: ChatWakeup) => string
  /** Why the wakeup has failed. Empty if it hasn't. */
  failure: (wakeup: ChatWakeup) => string
  kind: (wakeup: ChatWakeup) => string
  /** When the agent will continue at the latest. Empty if the wakeup has ended. */
  timing: (wakeup: ChatWakeup, at: number) => string
  nextCheck: (wakeup: ChatWakeup, at: number) => string
}

/** Returns functions that describe a wakeup. Used by all components that show wakeups. */
export function useWakeupText(): WakeupText {
  const { t } = useT('chat')
  const locale = useLocale()
  return useMemo(
    () => ({
      status(wakeup) {
        const report = wakeupReportState(wakeup)
        return report
          ? t(($) => $.wakeup.report[report])
          : t(($) => $.wakeup.status[wakeup.status], { defaultValue: wakeup.status })
      },
      failure({ status, end_reason, last_error }) {
        if (status !== 'failed') return ''
        return explainedEnds.includes(end_reason) ? t(($) => $.wakeup.failure[end_reason!]) : (last_error ?? '')
      },
      kind: ({ kind }) => t(($) => $.wakeup.kind[kind], { defaultValue: kind }),
      timing({ status, kind, fire_at, expires_at }, at) {
        const relative = status === 'active' ? relativeTime(locale, kind === 'at' ? fire_at : expires_at, at) : ''
        if (!relative) return ''
        return kind === 'at' ? t(($) => $.wakeup.reminder_at, { relative }) : t(($) => $.wakeup.ends, { relative })
      },
      nextCheck({ status, kind, next_eval_at }, at) {
        const relative = status === 'active' && kind === 'check' ? relativeTime(locale, next_eval_at, at) : ''
        return relative && t(($) => $.wakeup.next_check, { relative })
      },
    }),
    [t, locale],
  )
}

const endOf = ({ kind, fire_at, expires_at }: ChatWakeup) =>
  Date.parse((kind === 'at' ? fire_at : expires_at) ?? '') || Infinity

/** Returns only the active wakeups, sorted by their end. Those without a valid end come last. */
export const activeFirst = (wakeups: readonly ChatWakeup[]): ChatWakeup[] =>
  wakeups
    .filter(({ status }) => status === 'active')
    .toSorted((a, b) => (endOf(a) === endOf(b) ? 0 : endOf(a) - endOf(b)))
