import { commentSupplementReceipts, isSupplementInFlight } from '@quorvel/core/issues/timeline/comment-runs.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'

interface Viewer {
  userId: string | undefined
  canModerate: boolean
}

/** Nobody may edit an agent's comment, or one that was added to a running turn. */
export function commentRights(entry: TimelineEntry, { userId, canModerate }: Viewer) {
  const receipts = commentSupplementReceipts(entry)
  const isOwn = entry.actor_type === 'member' && entry.actor_id === userId
  return {
    canEdit: receipts.length === 0 && (isOwn || (canModerate && entry.actor_type === 'member')),
    canDelete: !receipts.some(isSupplementInFlight) && (isOwn || canModerate),
  }
}
