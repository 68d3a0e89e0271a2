/** The user actions after which the server archives a notification. Other archives need no explanation. */
const REASONS = ['issue_status_terminal', 'agent_triggered', 'actor_acted'] as const
export type AutoArchiveReason = (typeof REASONS)[number]

/** Notifications that the server has archived automatically, and the reason. */
export interface InboxBatchArchived {
  issue_id?: string
  reason?: string
}

/** Long enough for a hidden inbox to process the removal. */
export const AUTO_ARCHIVE_TTL_MS = 60_000

const notes = new Map<string, { at: number; reason: AutoArchiveReason }>()

const resolveAutoArchiveReason = ({ reason }: InboxBatchArchived): AutoArchiveReason | undefined =>
  REASONS.find((known) => known === reason)

/** Stores why a notification was archived, so that an open inbox can explain it. */
export function noteInboxAutoArchive(archived: InboxBatchArchived, now = Date.now()): void {
  const reason = resolveAutoArchiveReason(archived)
  if (!archived.issue_id || !reason) return
  for (const [issueId, { at }] of notes) if (now - at > AUTO_ARCHIVE_TTL_MS) notes.delete(issueId)
  notes.set(archived.issue_id, { at: now, reason })
}

/** Returns why an issue's notification was archived, and forgets it, so that it is explained only once. */
export function takeInboxAutoArchiveReason(issueId: string): AutoArchiveReason | null {
  const note = notes.get(issueId)
  notes.delete(issueId)
  return note?.reason ?? null
}
