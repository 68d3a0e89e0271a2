import { commentSupplementReceipts } from '@quorvel/core/issues/timeline/comment-runs.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'

interface Viewer {
  userId: string | undefined
  canModerate: boolean
}

/** What somebody may do with a comment. Nobody changes the words of an agent, nor a comment that an agent was given while it worked. */
export function commentRights(entry: TimelineEntry, { userId, canModerate }: Viewer) {
  const receipts = commentSupplementReceipts(entry)
  const isOwn = entry.actor_type === 'member' && entry.actor_id === userId
  return {
    canEdit: receipts.length === 0 && (isOwn || (canModerate && entry.actor_type === 'member')),
    canDelete: !receipts.some(({ status }) => status === 'pending') && (isOwn || canModerate),
  }
}
