import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useScrollRestorationAdapter, useViewStateWriter } from '../../../platform/scroll-restoration.tsx'
import { commentLandingTarget, findTimelineRow, unfoldTo, type TimelineRows } from './find-row.ts'
import { isHighlightOpen, issueHighlightMementoKey, type IssueHighlightProps } from './highlight-request.ts'
import { EDGE_PX, scrollToTimelineComment } from './scroll-to-comment.ts'
import { useIssueTimelineAnchor } from './timeline-anchor.ts'
import { listenForUserScroll } from './user-scroll.ts'
import { visibleBottom } from './visible-bottom.ts'

const FLASH_MS = 2500

function flashJumpTarget(element: HTMLElement): void {
  element.toggleAttribute('data-highlighted', true)
  setTimeout(() => element.toggleAttribute('data-highlighted', false), FLASH_MS)
}

/** The lower edge of the visible area, relative to the scroll container. */
const lowerEdge = (scroller: HTMLElement): number =>
  visibleBottom(scroller) - scroller.getBoundingClientRect().top - EDGE_PX

interface TimelinePositionOptions extends IssueHighlightProps {
  issueId: string
  scroller: HTMLElement | null
  rows: TimelineRows
  /** Whether the timeline and the runs have loaded. */
  isReady: boolean
  /** Called once the highlighted comment is in view, or can't be found. */
  onLandingEnd?: (() => void) | undefined
}

type ScrollOptions = Partial<Parameters<typeof scrollToTimelineComment>[0]>
type Scrolls = ReturnType<typeof useScrolls>

/** Restores the reading position or scrolls to a requested comment, and provides jumps within the timeline. */
export function useTimelinePosition(options: TimelinePositionOptions) {
  const scrolls = useScrolls(options)
  const { scrollTo, unfold } = scrolls
  const isLanding = useLanding(options, scrolls)
  useRestoredPosition(options, scrolls, isLanding)
  const showPosted = usePostedComment(options, scrolls)

  const stopJump = useRef<() => void>(undefined)
  useEffect(() => () => stopJump.current?.(), [])
  const jumpTo = useCallback(
    (id: string) => {
      showPosted(undefined)
      unfold(id)
      stopJump.current = scrollTo(id, { placeOf: () => EDGE_PX, onMounted: flashJumpTarget })
    },
    [unfold, scrollTo, showPosted],
  )
  const reveal = useCallback(
    (id: string) =>
      new Promise<void>((resolve) => {
        unfold(id)
        if (!scrollTo(id, { onComplete: resolve })) resolve()
      }),
    [unfold, scrollTo],
  )
  return { jumpTo, reveal, scrollTo, showPosted }
}

function useScrolls(options: TimelinePositionOptions) {
  const { issueId } = options
  const latest = useLatest(options)
  /** Scrolls to a comment. Returns a function that stops the scroll, or undefined if the timeline has no such comment. */
  const scrollTo = useCallback(
    (id: string, more: ScrollOptions = {}): (() => void) | undefined => {
      const { scroller: container, rows } = latest.current
      const row = findTimelineRow(rows, id)
      if (!container || !row) return undefined
      const find = (name: string) => container.querySelector<HTMLElement>(`#${CSS.escape(`comment-${name}`)}`)
      const target = commentLandingTarget(id, row, rows)
      const findRun = () => container.querySelector<HTMLElement>(`[data-run-slot-id="${CSS.escape(target)}"]`)
      return scrollToTimelineComment({
        container,
        findTarget: () => find(target) ?? findRun(),
        findRow: () => find(row.id),
        ...more,
      })
    },
    [latest],
  )
  const unfold = useCallback(
    (id: string) => {
      const row = findTimelineRow(latest.current.rows, id)
      if (row) unfoldTo(issueId, id, row, latest.current.rows)
    },
    [issueId, latest],
  )
  return { scrollTo, unfold }
}

/**
 * Scrolls to the comment that the host requests. The request is complete once the comment has mounted, although the scroll continues until
 * the rows around it have rendered. Returns whether it is still scrolling.
 */
function useLanding(options: TimelinePositionOptions, { scrollTo, unfold }: Scrolls): boolean {
  const { issueId, scroller, rows, isReady, highlightCommentId: id, highlightRequestToken } = options
  const latest = useLatest(options)
  const adapter = useScrollRestorationAdapter()
  const write = useViewStateWriter()
  const request = id && `${highlightRequestToken ?? ''} ${id}`
  const [asked, setAsked] = useState(() => ({ request, isOpen: isHighlightOpen(adapter, issueId, options) }))
  if (asked.request !== request) setAsked({ request, isOpen: isHighlightOpen(adapter, issueId, options) })
  const isThere = id !== undefined && findTimelineRow(rows, id) !== undefined
  const isLanding = asked.isOpen && (isThere || !isReady)
  useEffect(() => {
    if (!isLanding) latest.current.onLandingEnd?.()
  }, [isLanding, latest])
  useEffect(() => {
    if (!isLanding || !isReady || !scroller || !id) return undefined
    let hasLanded = false
    const land = () => {
      if (hasLanded) return
      hasLanded = true
      write(issueHighlightMementoKey(issueId), id)
      latest.current.onHighlightLanded?.()
      latest.current.onLandingEnd?.()
    }
    unfold(id)
    return scrollTo(id, {
      onMounted(target) {
        flashJumpTarget(target)
        land()
      },
      onUserCancel: land,
      onComplete: () => setAsked({ request, isOpen: false }),
    })
  }, [isLanding, isReady, scroller, id, request, issueId, latest, scrollTo, unfold, write])
  return isLanding
}

function useRestoredPosition(
  { issueId, scroller, isReady }: TimelinePositionOptions,
  { scrollTo }: Scrolls,
  isLanding: boolean,
): void {
  const { pending, complete } = useIssueTimelineAnchor({
    containerKey: issueId,
    container: scroller,
    ready: isReady,
    skipRestore: isLanding,
  })
  useLayoutEffect(() => {
    if (!pending || !isReady || !scroller) return undefined
    const stop = scrollTo(pending.commentId, {
      immediately: true,
      placeOf: () => pending.offset,
      onComplete: complete,
    })
    if (!stop) complete()
    return stop
  }, [pending, isReady, scroller, scrollTo, complete])
}

/**
 * Keeps a comment that was just posted in view until the reader scrolls, also while an agent's run makes its thread longer or adds
 * a request below the threads. Returns a function that sets the comment.
 */
function usePostedComment({ scroller, rows }: TimelinePositionOptions, { scrollTo, unfold }: Scrolls) {
  const [id, showPosted] = useState<string>()
  const rowId = id === undefined ? undefined : findTimelineRow(rows, id)?.id
  useEffect(() => {
    const element = scroller?.querySelector(`#${CSS.escape(`comment-${rowId ?? ''}`)}`)
    if (!scroller || !element || id === undefined || rowId === undefined) return undefined
    unfold(id)
    let stopScroll: (() => void) | undefined
    const requests = scroller.querySelector('[data-app-requests]')!
    const growth = new ResizeObserver(() => {
      stopScroll = scrollTo(rowId, {
        placeOf(thread) {
          const comment = thread.querySelector(`#${CSS.escape(`comment-${id}`)}`) ?? thread
          const { top } = thread.getBoundingClientRect()
          const { bottom } = (requests.firstElementChild ?? thread).getBoundingClientRect()
          return Math.max(lowerEdge(scroller) - (bottom - top), EDGE_PX - (comment.getBoundingClientRect().top - top))
        },
      })
    })
    growth.observe(element)
    growth.observe(requests)
    const stopListening = listenForUserScroll(scroller, () => showPosted(undefined))
    return () => {
      growth.disconnect()
      stopListening()
      stopScroll?.()
    }
  }, [id, rowId, scroller, scrollTo, unfold])
  return showPosted
}
