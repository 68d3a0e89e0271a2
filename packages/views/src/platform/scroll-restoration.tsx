import { createContext, use, useCallback, useEffect, useInsertionEffect, useRef, useState, type ReactNode } from 'react'

/** Where a scroll container was left. */
export interface ScrollEntry {
  top: number
  left?: number
  height?: number
  /** Names the content that the offset belongs to, for views that may show another one when they come back. */
  contentKey?: string
}

/** A scroll position outside the page's elements, as in a sandboxed frame. */
export interface ExternalScrollSource {
  capture(): ScrollEntry
}

/** What a window keeps for its views, each for the route that it is shown under. */
export interface ScrollRestorationAdapter {
  get(containerKey: string): ScrollEntry | undefined
  /** Answers what to call when the container goes away; it stores the offsets. The element carries `data-tab-scroll-root`. */
  registerScrollRoot?(containerKey: string, element: HTMLElement): () => void
  getViewState?(entryKey: string): unknown
  setViewState?(entryKey: string, value: unknown): void
  registerExternalSource?(containerKey: string, source: ExternalScrollSource | null): void
}

export const ScrollRestorationContext = createContext<ScrollRestorationAdapter | null>(null)

export const ScrollRestorationProvider = ({
  adapter,
  children,
}: {
  adapter: ScrollRestorationAdapter
  children: ReactNode
}) => <ScrollRestorationContext value={adapter}>{children}</ScrollRestorationContext>

/** Nothing where no window keeps anything; views then start at the top. */
export const useScrollRestorationAdapter = (): ScrollRestorationAdapter | null => use(ScrollRestorationContext)

export function useRestoredScrollEntry(containerKey: string): ScrollEntry | undefined {
  return useScrollRestorationAdapter()?.get(containerKey)
}

/** Where a virtual list starts, as it was when the route was left. Only for lists that begin at the top of their container. */
export function useRestoredScrollOffset(containerKey: string): number | undefined {
  const adapter = useScrollRestorationAdapter()
  const [top] = useState(() => adapter?.get(containerKey)?.top ?? 0)
  return top > 0 ? top : undefined
}

/** What the view stored under this key when it was last on this route. */
export function useRestoredViewState(entryKey: string): unknown {
  const adapter = useScrollRestorationAdapter()
  const [value] = useState(() => adapter?.getViewState?.(entryKey))
  return value
}

export function useViewStateWriter(): (entryKey: string, value: unknown) => void {
  const adapter = useScrollRestorationAdapter()
  return useCallback((entryKey, value) => adapter?.setViewState?.(entryKey, value), [adapter])
}

/**
 * Attach to a scroll container that draws all its content: it comes back to its offset before anything is painted. Callers with a
 * reference of their own call this from it, with the element and with null.
 */
export function useRestoredScrollRef(containerKey: string, { disabled = false }: { disabled?: boolean } = {}) {
  const adapter = useScrollRestorationAdapter()
  const isDisabled = useRef(disabled)
  const release = useRef<() => void>(undefined)
  const capture = useRef<() => void>(undefined)
  // References are attached before layout effects run.
  useInsertionEffect(() => {
    isDisabled.current = disabled
  }, [disabled])
  useEffect(() => {
    if (disabled) release.current?.()
  }, [disabled])

  return useCallback(
    (element: HTMLElement | null) => {
      release.current?.()
      release.current = undefined
      capture.current?.()
      capture.current = undefined
      if (!element) return
      const saved = isDisabled.current ? undefined : adapter?.get(containerKey)
      if (saved) release.current = restoreOffsets(element, saved)
      capture.current = adapter?.registerScrollRoot?.(containerKey, element)
    },
    [adapter, containerKey],
  )
}

/** Cached data and lazy sections arrive within this time; what comes later over the network no longer moves the page. */
const RESTORE_SETTLE_MS = 1500
const USER_SCROLL_EVENTS = ['wheel', 'touchstart', 'pointerdown', 'keydown']

/** Scrolls an element to where it was and holds it there while its content grows, until somebody else scrolls. Answers how to let go. */
export function restoreOffsets(element: HTMLElement, saved: ScrollEntry): () => void {
  const targets = (['top', 'left'] as const).flatMap((axis) => {
    const offset = saved[axis] ?? 0
    return offset > 0 ? [{ property: axis === 'top' ? ('scrollTop' as const) : ('scrollLeft' as const), offset }] : []
  })
  if (targets.length === 0) return () => {}

  const apply = () => {
    for (const { property, offset } of targets) if (element[property] !== offset) element[property] = offset
  }
  const landed = () => targets.map(({ property }) => element[property]).join()
  const size = () => `${element.scrollWidth},${element.scrollHeight}`
  apply()

  const deadline = performance.now() + RESTORE_SETTLE_MS
  let [position, extent] = [landed(), size()]
  let frame = requestAnimationFrame(hold)
  const stop = () => {
    cancelAnimationFrame(frame)
    for (const type of USER_SCROLL_EVENTS) element.removeEventListener(type, stop)
  }
  for (const type of USER_SCROLL_EVENTS) element.addEventListener(type, stop, { passive: true })

  function hold() {
    // The browser itself moves the offset when the content changes its size; any other move is somebody's wish.
    const isMovedByOthers = landed() !== position && size() === extent
    if (!element.isConnected || performance.now() > deadline || isMovedByOthers) {
      stop()
      return
    }
    apply()
    position = landed()
    extent = size()
    frame = requestAnimationFrame(hold)
  }
  return stop
}
