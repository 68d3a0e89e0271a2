import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useEffect, useState } from 'react'
import { followLiveEnd } from '../../runs/transcript/follow-live-end.ts'
import { createLiveEndFollow } from '../../runs/transcript/live-end-follow.ts'
import { distanceFromBottom, isShowingLiveEndRow } from './live-end.ts'

/**
 * How long the list's height must be stable before the list becomes visible. Rows are measured and diagrams rendered
 * during this time.
 */
const LIVE_END_SETTLE_MS = 60
const REVEAL_DEADLINE_MS = 500

/** The ids of chats that were already shown. They become visible without a delay. */
const revealedLists = new Set<string>()

function markListRevealed(key: string): void {
  revealedLists.add(key)
}

interface StickToBottomOptions {
  /** The scroll container. Null before the first render. */
  scrollEl: HTMLElement | null
  /**
   * Scrolls to the last row. The scroll height isn't used, because it contains estimates for rows that were never
   * rendered. Scrolling to it would miss the last row, and the corrections would look like scrolling by the user.
   */
  pinToLiveEnd: () => void
  active?: boolean
  revealKey?: string | null
  /** Whether the list is at its end from the start, because it has only one message. It is then shown without waiting for a scroll. */
  startsAtEnd?: boolean
}

/**
 * Keeps a message list at its end until the user scrolls up. `hasReachedLiveEnd` is true after the list has first
 * reached its end.
 */
export function useStickToBottom(options: StickToBottomOptions) {
  const { scrollEl, pinToLiveEnd, active = true, revealKey = null, startsAtEnd = false } = options
  const [follow] = useState(() => createLiveEndFollow())
  const [hasReachedLiveEnd, setReachedLiveEnd] = useState(startsAtEnd)
  const [settleWindow] = useState(() => (revealKey && revealedLists.has(revealKey) ? 0 : LIVE_END_SETTLE_MS))
  const latest = useLatest({ pinToLiveEnd, revealKey })

  useEffect(() => {
    if (!scrollEl || !active) return undefined
    follow.setActive(true)
    const stop = followLiveEnd(scrollEl, follow, {
      edge: 'bottom',
      distance: () => distanceFromBottom(scrollEl),
      pin: () => latest.current.pinToLiveEnd(),
      hearsKeysWithin: true,
    })
    return () => {
      stop()
      follow.setActive(false)
    }
  }, [scrollEl, active, follow, latest])

  useEffect(() => {
    if (!scrollEl || !active || hasReachedLiveEnd) return undefined
    let frame = 0
    let lastHeight: number | undefined
    let steadySince: number | undefined
    const reveal = () => {
      if (latest.current.revealKey) markListRevealed(latest.current.revealKey)
      setReachedLiveEnd(true)
    }
    const check = (time: number) => {
      const isSteady = scrollEl.scrollHeight === lastHeight && isShowingLiveEndRow(scrollEl)
      lastHeight = scrollEl.scrollHeight
      steadySince = isSteady ? (steadySince ?? time) : undefined
      if (steadySince !== undefined && time - steadySince >= settleWindow) reveal()
      else frame = requestAnimationFrame(check)
    }
    frame = requestAnimationFrame(check)
    const deadline = setTimeout(reveal, REVEAL_DEADLINE_MS)
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(deadline)
    }
  }, [scrollEl, active, hasReachedLiveEnd, settleWindow, latest])

  return {
    hasReachedLiveEnd,
    isFollowing: useCallback(() => follow.isFollowing(), [follow]),
    /** Scrolls to the newest message, and keeps scrolling to new ones as they arrive. */
    goToLiveEnd: useCallback(() => {
      follow.reset()
      latest.current.pinToLiveEnd()
    }, [follow, latest]),
    /** Stops following the end. Call it before scrolling to another position. */
    disengage: useCallback(() => follow.disengage(), [follow]),
    onContentHeightChanged: useCallback(() => {
      if (scrollEl && follow.onResize(distanceFromBottom(scrollEl))) latest.current.pinToLiveEnd()
    }, [scrollEl, follow, latest]),
  }
}
