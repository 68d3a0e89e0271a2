import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { useRestoredViewState, useViewStateWriter } from '../../../platform/scroll-restoration.tsx'

/** The comment in the middle of the viewport, and the distance of its top from the container's top. */
export interface TimelineAnchor {
  commentId: string
  offset: number
}

const COMMENT_ELEMENT = 'comment-'
const SCROLL_END_MS = 100

function parseRecord(stored: unknown): Record<string, unknown> | undefined {
  if (typeof stored !== 'string') return undefined
  try {
    const value: unknown = JSON.parse(stored)
    return isRecord(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** Validates a stored anchor. Returns null if it is invalid. */
export function readAnchor(stored: unknown): TimelineAnchor | null {
  const { commentId, offset } = parseRecord(stored) ?? {}
  const isValid = typeof commentId === 'string' && /^[\w-]+$/.test(commentId) && Number.isFinite(offset)
  return isValid ? { commentId, offset: offset as number } : null
}

/** Undefined if the container can't be measured. Null if it isn't scrolled, or has no comment in its middle. */
function captureAnchor(container: HTMLElement): TimelineAnchor | null | undefined {
  const { top, left, width, height } = container.getBoundingClientRect()
  if (width === 0 || height === 0) return undefined
  if (container.scrollTop <= 0) return null
  // Skips dialogs and menus that cover the page.
  const inMiddle = document
    .elementsFromPoint(left + width / 2, top + height / 2)
    .find((element) => container.contains(element))
  if (!inMiddle) return undefined
  const comment = inMiddle.closest(`[id^="${COMMENT_ELEMENT}"]`)
  if (!comment || !container.contains(comment)) return null
  const offset = comment.getBoundingClientRect().top - top
  return { commentId: comment.id.slice(COMMENT_ELEMENT.length), offset }
}

interface TimelineAnchorOptions {
  /** Distinguishes timelines that are shown at the same URL. */
  containerKey: string
  container: HTMLElement | null
  /** Whether the timeline has loaded. */
  ready: boolean
  /** The page scrolls to a requested comment. The stored anchor is dropped, and none is captured meanwhile. */
  skipRestore: boolean
}

const entryKeyOf = (containerKey: string) => `timeline-anchor:${containerKey}`

export function useStoredTimelineAnchor(containerKey: string): TimelineAnchor | null {
  const stored = useRestoredViewState(entryKeyOf(containerKey))
  return useMemo(() => readAnchor(stored), [stored])
}

/**
 * Stores the reading position by comment instead of scroll offset, because the heights of unmounted rows are estimates. The caller restores
 * `pending`, and then calls `complete`.
 */
export function useIssueTimelineAnchor({ containerKey, container, ready, skipRestore }: TimelineAnchorOptions) {
  const stored = useStoredTimelineAnchor(containerKey)
  const write = useViewStateWriter()
  const [isRestored, setRestored] = useState(false)
  if (ready && skipRestore && !isRestored) setRestored(true)
  const pending = isRestored || skipRestore ? null : stored
  const isCapturing = ready && !skipRestore && pending === null

  useEffect(() => {
    if (!isCapturing || !container) return undefined
    const capture = () => {
      const anchor = captureAnchor(container)
      if (anchor !== undefined) write(entryKeyOf(containerKey), anchor ? JSON.stringify(anchor) : undefined)
    }
    let timer = 0
    const captureAfterScroll = () => {
      clearTimeout(timer)
      timer = window.setTimeout(capture, SCROLL_END_MS)
    }
    const frame = requestAnimationFrame(capture)
    container.addEventListener('scroll', captureAfterScroll, { passive: true })
    // In the capture phase, because the handlers of the same event may leave the page.
    for (const type of ['pointerdown', 'keydown']) document.addEventListener(type, capture, true)
    return () => {
      clearTimeout(timer)
      cancelAnimationFrame(frame)
      container.removeEventListener('scroll', captureAfterScroll)
      for (const type of ['pointerdown', 'keydown']) document.removeEventListener(type, capture, true)
    }
  }, [isCapturing, container, containerKey, write])

  const complete = useCallback(() => setRestored(true), [])
  return { pending, complete }
}
