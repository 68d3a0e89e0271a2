import type { IssueSubscriber } from '@quorvel/core/types/issue.ts'

export type SubscriberEvent = Pick<IssueSubscriber, 'issue_id' | 'user_type' | 'user_id'> &
  Partial<Pick<IssueSubscriber, 'reason'>>

const isSame = (a: SubscriberEvent, b: SubscriberEvent) => a.user_type === b.user_type && a.user_id === b.user_id

/** Returns the same list if the event changes nothing. */
export function withSubscriber(held: IssueSubscriber[], event: SubscriberEvent): IssueSubscriber[] {
  const { issue_id, user_type, user_id, reason = 'manual' } = event
  const known = held.find((other) => isSame(other, event))
  if (known?.reason === reason) return held
  // Only the server knows the `delivery` for the new reason.
  if (known) return held.map((other) => (other === known ? { ...other, reason, delivery: undefined } : other))
  return [...held, { issue_id, user_type, user_id, reason, created_at: new Date().toISOString() }]
}

export const withoutSubscriber = (held: IssueSubscriber[], event: SubscriberEvent): IssueSubscriber[] =>
  held.some((other) => isSame(other, event)) ? held.filter((other) => !isSame(other, event)) : held
