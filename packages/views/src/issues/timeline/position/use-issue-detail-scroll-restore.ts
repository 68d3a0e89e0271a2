import { useLayoutEffect, useRef } from 'react'
import { listenForUserScroll } from './user-scroll.ts'

export const SCROLL_POSITION_CACHE_MAX_SIZE = 100
const STABLE_FRAMES = 2
const MOST_FRAMES = 30

const scrollPositions = new Map<string, number>()

export const savedScrollPosition = (restoreKey: string): number => scrollPositions.get(restoreKey) ?? 0

export function saveScrollPosition(restoreKey: string, offset: number): void {
  scrollPositions.delete(restoreKey)
  scrollPositions.set(restoreKey, offset)
  const [oldest] = scrollPositions.keys()
  if (scrollPositions.size > SCROLL_POSITION_CACHE_MAX_SIZE && oldest !== undefined) scrollPositions.delete(oldest)
}

/** Repeats setting the offset while the content is still growing. Returns a function that stops it. */
export function restoreScrollTopWithRetry(element: HTMLElement, target: number): () => void {
  let [frame, attempts, stable] = [0, 0, 0]
  const stop = () => {
    cancelAnimationFrame(frame)
    stopListening()
  }
  const stopListening = listenForUserScroll(element, stop)
  const check = () => {
    attempts += 1
    if (Math.abs(element.scrollTop - target) <= 1) stable += 1
    else {
      stable = 0
      element.scrollTop = target
    }
    if (element.isConnected && stable < STABLE_FRAMES && attempts < MOST_FRAMES) frame = requestAnimationFrame(check)
    else stop()
  }
  element.scrollTop = target
  frame = requestAnimationFrame(check)
  return stop
}

interface ScrollRestoreOptions {
  restoreKey: string
  scrollContainerEl: HTMLElement | null
  ready: boolean
  /** If true, the page doesn't scroll to the saved offset, because it opens at a comment. New offsets are saved either way. */
  skipRestore?: boolean
}

/** Keeps the scroll offsets of pages that share one address, such as the issues in the inbox, until the window closes. */
export function useIssueDetailScrollRestore(options: ScrollRestoreOptions): void {
  const { restoreKey, scrollContainerEl: element, ready, skipRestore = false } = options
  const restored = useRef<string>(undefined)
  useLayoutEffect(() => {
    if (!element || !ready || restored.current === restoreKey) return undefined
    restored.current = restoreKey
    if (skipRestore) return undefined
    const target = savedScrollPosition(restoreKey)
    if (target > 1) return restoreScrollTopWithRetry(element, target)
    element.scrollTo({ top: target })
    return undefined
  }, [element, ready, restoreKey, skipRestore])
  useLayoutEffect(() => {
    if (!element || !ready) return undefined
    let last = element.scrollTop
    const save = () => {
      last = element.scrollTop
      saveScrollPosition(restoreKey, last)
    }
    element.addEventListener('scroll', save, { passive: true })
    return () => {
      element.removeEventListener('scroll', save)
      saveScrollPosition(restoreKey, last)
    }
  }, [element, ready, restoreKey])
}
