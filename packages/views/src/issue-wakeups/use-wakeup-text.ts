import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'

export interface WakeupText {
  /** What an issue waits for. */
  waiting: (rule: IssueWakeup) => string
  /** What sets a rule off. */
  trigger: (rule: IssueWakeup) => string
  /** How often. */
  schedule: (rule: IssueWakeup) => string
}

/** Words a wakeup rule, the same on every screen. */
// placeholder: conditions, events and schedules in words. Until then a rule is described by its next time, or by whom it wakes
export function useWakeupText(): WakeupText {
  const { t } = useT('issues')
  const locale = useLocale()
  const describe = ({ next_fire_at, agent_name }: IssueWakeup) =>
    next_fire_at
      ? new Date(next_fire_at).toLocaleString(locale, {
          month: 'short',
          day: 'numeric',
          hour: '2-digit',
          minute: '2-digit',
        })
      : t(($) => $.wakeups.wake_agent, { agent: agent_name })
  return { waiting: describe, trigger: describe, schedule: () => '' }
}
