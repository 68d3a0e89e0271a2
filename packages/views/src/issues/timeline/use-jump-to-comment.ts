import { collectThreadCommentIds } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useCommentCollapseStore, useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useCallback, useEffect, useRef } from 'react'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { followEnd } from './rows/follow-end.ts'
import { landOn } from './rows/land-on.ts'

const MARKED_MS = 2500

/** Opens whatever hides a comment. */
function reveal(issueId: string, timeline: readonly TimelineEntry[], commentId: string): void {
  const thread = collectThreadCommentIds(timeline, commentId)
  const root = [...thread][0]
  if (!root) return
  const { isCollapsed, toggle } = useCommentCollapseStore.getState()
  if (isCollapsed(issueId, root)) toggle(issueId, root)
  const isSettled = timeline.some(({ id, resolved_at }) => thread.has(id) && resolved_at)
  if (isSettled) useResolvedExpandStore.getState().expandAll(issueId, [root])
}

/** Goes to a comment and marks it for a moment. With `landing` it does so by itself, once for each comment that is asked for. */
export function useJumpToComment(
  issueId: string,
  scroller: HTMLElement | null,
  timeline: readonly TimelineEntry[],
  landing: string | undefined,
): { jumpTo: (commentId: string) => void; toEnd: () => void } {
  const latest = useLatest({ scroller, timeline })
  const stop = useRef(() => {})
  const jumpTo = useCallback(
    (commentId: string) => {
      const { scroller: around, timeline: entries } = latest.current
      if (!around) return
      reveal(issueId, entries, commentId)
      stop.current()
      const find = () => around.querySelector(`#${CSS.escape(`comment-${commentId}`)}`)
      stop.current = landOn(around, find, (element) => {
        element.toggleAttribute('data-highlighted', true)
        setTimeout(() => element.toggleAttribute('data-highlighted', false), MARKED_MS)
      })
    },
    [issueId, latest],
  )
  useEffect(() => () => stop.current(), [])

  const landed = useRef<string>(undefined)
  const isThere = landing !== undefined && timeline.some(({ id }) => id === landing)
  useEffect(() => {
    if (!landing || !isThere || !scroller || landed.current === landing) return
    landed.current = landing
    jumpTo(landing)
  }, [landing, isThere, scroller, jumpTo])
  const toEnd = useCallback(() => {
    stop.current()
    if (latest.current.scroller) stop.current = followEnd(latest.current.scroller)
  }, [latest])
  return { jumpTo, toEnd }
}
