import type { ActorType } from '../types/actor.ts'

/** What the reader last did to an issue from the inbox's bar. Each of these can make the server archive the notification. */
export type InboxBarAction =
  | { type: 'status'; status: string }
  /** Null for an issue that nobody is assigned to any more. */
  | { type: 'assignee'; assignee: { type: ActorType; id: string } | null }
  | { type: 'quick_action'; name: string }

const notes = new Map<string, InboxBarAction>()

/** Remembers the action, so that the bar can name it once the notification has gone. */
export const noteInboxBarAction = (issueId: string, action: InboxBarAction): void => void notes.set(issueId, action)

/** `ran` resolves to whether the action's comment was posted. */
export async function noteInboxQuickAction(issueId: string, name: string, ran: Promise<boolean>): Promise<void> {
  noteInboxBarAction(issueId, { type: 'quick_action', name })
  if (!(await ran)) notes.delete(issueId)
}

/** Each action is told once. */
export function takeInboxBarAction(issueId: string): InboxBarAction | null {
  const action = notes.get(issueId)
  notes.delete(issueId)
  return action ?? null
}
