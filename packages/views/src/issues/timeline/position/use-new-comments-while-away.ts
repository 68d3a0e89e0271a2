import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'

interface NewCommentsOptions {
  /** Whether the timeline has loaded. Comments that are present at that time don't count as new. */
  ready: boolean
  /** Whether the reader has scrolled away from the end of the timeline. */
  away: boolean
  userId: string | undefined
}

const none: readonly string[] = []

/** Comments by others that arrived since the reader scrolled away from the end, oldest first. */
export function useNewCommentsWhileAway(
  timeline: readonly TimelineEntry[],
  { ready, away, userId }: NewCommentsOptions,
): { ids: readonly string[]; clear: () => void } {
  const [arrived, setArrived] = useState(none)
  if (!away && arrived.length > 0) setArrived(none)
  const seen = useRef<{ ids: Set<string>; newest: number }>(undefined)
  const latest = useLatest({ away, userId })
  useEffect(() => {
    const isFirst = seen.current === undefined
    if (isFirst && !ready) return
    const { ids, newest } = (seen.current ??= { ids: new Set(), newest: -Infinity })
    const fresh = timeline.filter(({ type, id }) => type === 'comment' && !ids.has(id))
    for (const { id, created_at } of fresh) {
      ids.add(id)
      seen.current.newest = Math.max(seen.current.newest, Date.parse(created_at))
    }
    const { away: isAway, userId: user } = latest.current
    if (isFirst || !isAway) return
    const news = fresh.filter(
      (comment) =>
        // Old comments can also appear here, when their thread is fetched later.
        Date.parse(comment.created_at) > newest &&
        !isDeletedComment(comment) &&
        !(comment.actor_type === 'member' && comment.actor_id === user),
    )
    if (news.length > 0) setArrived((held) => [...held, ...news.map(({ id }) => id)])
  }, [timeline, ready, latest])

  const ids = useMemo(() => {
    if (arrived.length === 0) return none
    const shown = new Set(timeline.filter((entry) => !isDeletedComment(entry)).map(({ id }) => id))
    return arrived.filter((id) => shown.has(id))
  }, [arrived, timeline])
  const clear = useCallback(() => setArrived(none), [])
  return { ids, clear }
}
