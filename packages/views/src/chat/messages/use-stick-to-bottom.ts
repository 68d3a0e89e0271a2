import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useEffect, useState } from 'react'
import { followLiveEnd } from '../../runs/transcript/follow-live-end.ts'
import { createLiveEndFollow } from '../../runs/transcript/live-end-follow.ts'
import { distanceFromBottom, isShowingLiveEndRow } from './live-end.ts'

/** How long the content must keep its height before the list is shown: rows are measured and diagrams rendered meanwhile. */
const LIVE_END_SETTLE_MS = 60
const REVEAL_DEADLINE_MS = 500

/** The conversations that the page has shown before. They need no time to settle. */
const revealedLists = new Set<string>()

function markListRevealed(key: string): void {
  revealedLists.add(key)
}

interface StickToBottomOptions {
  /** Null before the first paint. */
  scrollEl: HTMLElement | null
  /**
   * Scrolls to the last row itself. The scroll height counts rows that were never rendered with an estimate, so scrolling to the
   * bottom by offset would miss it, and each correction would look like the reader's own scrolling.
   */
  pinToLiveEnd: () => void
  active?: boolean
  revealKey?: string | null
}

/** Keeps a message list at its end until the reader scrolls away, and tells when it has first arrived there. */
export function useStickToBottom({ scrollEl, pinToLiveEnd, active = true, revealKey = null }: StickToBottomOptions) {
  const [follow] = useState(() => createLiveEndFollow())
  const [hasReachedLiveEnd, setReachedLiveEnd] = useState(false)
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
    /** Before the list scrolls to another place on request. */
    disengage: useCallback(() => follow.disengage(), [follow]),
    onContentHeightChanged: useCallback(() => {
      if (scrollEl && follow.onResize(distanceFromBottom(scrollEl))) latest.current.pinToLiveEnd()
    }, [scrollEl, follow, latest]),
  }
}
