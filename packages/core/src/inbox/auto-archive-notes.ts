/** What a user has done to have the server archive their notification. Other archives need no explanation. */
const REASONS = ['issue_status_terminal', 'agent_triggered', 'actor_acted'] as const
export type AutoArchiveReason = (typeof REASONS)[number]

/** Notifications that the server archived by itself, and why. */
export interface InboxBatchArchived {
  issue_id?: string
  reason?: string
}

/** An inbox in a hidden tab can take a while to come to the next row. */
export const AUTO_ARCHIVE_TTL_MS = 60_000

const notes = new Map<string, { at: number; reason: AutoArchiveReason }>()

const resolveAutoArchiveReason = ({ reason }: InboxBatchArchived): AutoArchiveReason | undefined =>
  REASONS.find((known) => known === reason)

/** Remembers why a notification went, for the inbox to tell whoever has it open. */
export function noteInboxAutoArchive(archived: InboxBatchArchived, now = Date.now()): void {
  const reason = resolveAutoArchiveReason(archived)
  if (!archived.issue_id || !reason) return
  for (const [issueId, { at }] of notes) if (now - at > AUTO_ARCHIVE_TTL_MS) notes.delete(issueId)
  notes.set(archived.issue_id, { at: now, reason })
}

/** Each reason is told once. */
export function takeInboxAutoArchiveReason(issueId: string): AutoArchiveReason | null {
  const note = notes.get(issueId)
  notes.delete(issueId)
  return note?.reason ?? null
}
