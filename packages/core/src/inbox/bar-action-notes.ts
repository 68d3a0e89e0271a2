import type { ActorType } from '../types/actor.ts'

/**
 * The last action on an issue in the inbox's action bar. Each of these can make the server archive the notification.
 */
export type InboxBarAction =
  | { type: 'status'; status: string }
  /** Null if the issue was unassigned. */
  | { type: 'assignee'; assignee: { type: ActorType; id: string } | null }
  | { type: 'quick_action'; name: string }

const notes = new Map<string, InboxBarAction>()

/** Stores the action, so that the bar can mention it after the notification has been archived. */
export const noteInboxBarAction = (issueId: string, action: InboxBarAction): void => void notes.set(issueId, action)

/** Stores a quick action, and removes it again if `ran` resolves to false because its comment wasn't posted. */
export async function noteInboxQuickAction(issueId: string, name: string, ran: Promise<boolean>): Promise<void> {
  noteInboxBarAction(issueId, { type: 'quick_action', name })
  if (!(await ran)) notes.delete(issueId)
}

/** Returns the last action on an issue, and forgets it, so that it is mentioned only once. */
export function takeInboxBarAction(issueId: string): InboxBarAction | null {
  const action = notes.get(issueId)
  notes.delete(issueId)
  return action ?? null
}
