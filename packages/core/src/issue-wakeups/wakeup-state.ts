import type { IssueWakeup } from '../types/wakeup.ts'

export type WakeupState =
  | 'issue_closed'
  | 'waiting'
  | 'scheduled'
  | 'paused'
  | 'timed_out'
  | 'disabled'
  | 'triggered'
  | 'expired'
  | 'inactive'

type WakeupMarks = Pick<
  IssueWakeup,
  'kind' | 'enabled' | 'paused_reason' | 'timed_out_at' | 'disabled_at' | 'last_task_id' | 'next_fire_at'
>

/** The displayed state of a rule. `closed` means that the rule's issue is done or cancelled. */
export function wakeupState(rule: WakeupMarks, closed = false, now = Date.now()): WakeupState {
  if (closed) return 'issue_closed'
  if (rule.enabled) return rule.kind === 'event' ? 'waiting' : 'scheduled'
  if (rule.paused_reason) return 'paused'
  if (rule.timed_out_at) return 'timed_out'
  if (rule.disabled_at) return 'disabled'
  if (rule.last_task_id) return 'triggered'
  return rule.kind === 'at' && rule.next_fire_at && Date.parse(rule.next_fire_at) <= now ? 'expired' : 'inactive'
}
