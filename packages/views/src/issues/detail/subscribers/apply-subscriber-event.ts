import type { IssueSubscriber } from '@quorvel/core/types/issue.ts'

export type SubscriberEvent = Pick<IssueSubscriber, 'issue_id' | 'user_type' | 'user_id'> &
  Partial<Pick<IssueSubscriber, 'reason'>>

const isSame = (a: SubscriberEvent, b: SubscriberEvent) => a.user_type === b.user_type && a.user_id === b.user_id

/** The very same list when the event tells nothing new. */
export function withSubscriber(held: IssueSubscriber[], event: SubscriberEvent): IssueSubscriber[] {
  const { issue_id, user_type, user_id, reason = 'manual' } = event
  const known = held.find((other) => isSame(other, event))
  if (known?.reason === reason) return held
  // Which updates arrive for the new reason only the server knows.
  if (known) return held.map((other) => (other === known ? { ...other, reason, delivery: undefined } : other))
  return [...held, { issue_id, user_type, user_id, reason, created_at: new Date().toISOString() }]
}

export const withoutSubscriber = (held: IssueSubscriber[], event: SubscriberEvent): IssueSubscriber[] =>
  held.some((other) => isSame(other, event)) ? held.filter((other) => !isSame(other, event)) : held
