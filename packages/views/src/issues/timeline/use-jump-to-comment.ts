import type { RunsByThread } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { useCommentCollapseStore, useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { deriveThreadResolution } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import type { RepliesByThread, TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useEffect, useRef } from 'react'
import { followEnd } from './rows/follow-end.ts'
import { landOn } from './rows/land-on.ts'

const MARKED_MS = 2500

interface TimelineRows {
  items: readonly TimelineItem[]
  threadReplies: RepliesByThread
  runs: RunsByThread
}

/** The row that shows a comment or a run, by itself or within its thread. */
const findRow = ({ items, threadReplies, runs }: TimelineRows, id: string) =>
  items.find((item) => {
    if (item.kind === 'activity-group') return false
    if (item.id === id || (item.kind === 'run' && item.run.task.id === id)) return true
    const root = item.entry?.id ?? ''
    return (
      threadReplies.get(root)?.some((reply) => reply.id === id) || runs.get(root)?.some(({ task }) => task.id === id)
    )
  })

/** Opens the folds that hide a part of a thread. */
function unfold(issueId: string, item: TimelineItem, threadReplies: RepliesByThread): void {
  if (item.kind === 'activity-group' || !item.entry) return
  const { entry } = item
  const { isCollapsed, toggle } = useCommentCollapseStore.getState()
  if (isCollapsed(issueId, entry.id)) toggle(issueId, entry.id)
  if (deriveThreadResolution(entry, threadReplies.get(entry.id) ?? []).kind !== 'none')
    useResolvedExpandStore.getState().expandAll(issueId, [entry.id])
}

const jumps = new WeakMap<HTMLElement, (id: string) => void>()

/** For controls outside the timeline: goes to a comment or a run in the page that scrolls in this element. */
export const jumpInTimeline = (scroller: HTMLElement, id: string): void => jumps.get(scroller)?.(id)

/** Goes to a comment or a run and marks it for a moment. It does so by itself once for each `landing`. */
export function useJumpToComment(
  issueId: string,
  scroller: HTMLElement | null,
  rows: TimelineRows,
  landing: string | undefined,
): { jumpTo: (id: string) => void; toEnd: () => void } {
  const latest = useLatest({ scroller, rows })
  const stop = useRef(() => {})
  const jumpTo = useCallback(
    (id: string) => {
      const { scroller: around, rows: shown } = latest.current
      const row = findRow(shown, id)
      if (!around || !row) return
      unfold(issueId, row, shown.threadReplies)
      stop.current()
      const find = (name: string) => around.querySelector(`#${CSS.escape(`comment-${name}`)}`)
      stop.current = landOn(around, () => find(id) ?? around.querySelector(`[data-run-slot-id="${CSS.escape(id)}"]`), {
        findRow: () => find(row.id),
        onLanded(element) {
          element.toggleAttribute('data-highlighted', true)
          setTimeout(() => element.toggleAttribute('data-highlighted', false), MARKED_MS)
        },
      })
    },
    [issueId, latest],
  )
  useEffect(() => () => stop.current(), [])
  useEffect(() => {
    if (scroller) jumps.set(scroller, jumpTo)
  }, [scroller, jumpTo])

  const landed = useRef<string>(undefined)
  const isThere = landing !== undefined && findRow(rows, landing) !== undefined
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
