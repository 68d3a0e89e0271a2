import { readEntry } from '@quorvel/core/cache/entries.ts'
import { hashQueryKey } from '@quorvel/core/cache/hash-query-key.ts'
import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { deriveThreadResolution } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import { useWSEvent } from '@quorvel/core/realtime/ws-context.ts'
import type { Comment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { answeredThreads } from '../../../editor/composer/answered-threads.ts'
import { findTimelineRow, type TimelineRows } from '../position/find-row.ts'

/**
 * Unfolds a thread if it is resolved while the reader is editing or answering a comment in it, because folding would
 * remove the text field. Listens to the cache, so that the thread is unfolded before the timeline renders.
 */
export function useUnfoldWhileWriting(issueId: string, rows: TimelineRows, editedIds: readonly string[]): void {
  const cache = useQueryClient()
  const latest = useLatest({ rows, editedIds })
  useEffect(() => {
    const key = issueKeys.timeline(issueId)
    const unfoldResolved = () => {
      const entries = (readEntry(cache, key) ?? []) as TimelineEntry[]
      const { rows: shown, editedIds: edited } = latest.current
      for (const writtenId of [
        ...edited,
        ...answeredThreads(useCommentDraftStore.getState().drafts, commentDraftKeys.reply(issueId, '')),
      ]) {
        const root = findTimelineRow(shown, writtenId)?.entry
        if (!root) continue
        // If a reply resolves the thread, the other replies are folded, but the reply box stays. So the replies matter
        // only if one of the thread's comments is being edited.
        const replies = edited.includes(writtenId) ? shown.threadReplies.get(root.id) : undefined
        const unresolved = new Set([root, ...(replies ?? [])].flatMap(({ id, resolved_at: at }) => (at ? [] : id)))
        if (entries.some(({ id, resolved_at: at }) => at && unresolved.has(id)))
          useResolvedExpandStore.getState().expandAll(issueId, [root.id])
      }
    }
    // Also checked when a hidden page is shown again, because a thread may have been resolved while it was hidden.
    unfoldResolved()
    const timelineHash = hashQueryKey(key)
    return cache.getQueryCache().subscribe(({ type, query }) => {
      if (type === 'updated' && query.queryHash === timelineHash) unfoldResolved()
    })
  }, [cache, issueId, latest])
}

/**
 * Unfolds a resolved thread when somebody else answers in it. The open issue marks the notification as read, so a folded
 * answer would be missed.
 */
export function useUnfoldAnswered(issueId: string, rows: TimelineRows, userId?: string): void {
  useWSEvent('comment:created', ({ comment }: { comment?: Comment }) => {
    if (comment?.issue_id !== issueId || !comment.parent_id || comment.author_id === userId) return
    const root = findTimelineRow(rows, comment.parent_id)?.entry
    if (root && deriveThreadResolution(root, rows.threadReplies.get(root.id) ?? []).kind !== 'none')
      useResolvedExpandStore.getState().expandAll(issueId, [root.id])
  })
}
