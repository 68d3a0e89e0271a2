import { createContext, use, useCallback, useEffect, useInsertionEffect, useRef, useState, type ReactNode } from 'react'

/** The saved state of a scroll container. */
export interface ScrollEntry {
  top: number
  left?: number
  height?: number
  /** Identifies the content that the offset belongs to, for views whose content may differ when they return. */
  contentKey?: string
}

/** A scroll position that isn't an element of the page, such as one in a sandboxed frame. */
export interface ExternalScrollSource {
  capture(): ScrollEntry
}

/** A window's store of scroll positions, separate for each route. */
export interface ScrollRestorationAdapter {
  get(containerKey: string): ScrollEntry | undefined
  /** Registers a container with `data-tab-scroll-root`. Call the returned function on unmount to save its offsets. */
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

/** Null in windows without scroll restoration, where views start at the top. */
export const useScrollRestorationAdapter = (): ScrollRestorationAdapter | null => use(ScrollRestorationContext)

export function useRestoredScrollEntry(containerKey: string): ScrollEntry | undefined {
  return useScrollRestorationAdapter()?.get(containerKey)
}

/** The initial offset of a virtual list, as saved when the route was left. Only for lists at the top of their container. */
export function useRestoredScrollOffset(containerKey: string): number | undefined {
  const adapter = useScrollRestorationAdapter()
  const [top] = useState(() => adapter?.get(containerKey)?.top ?? 0)
  return top > 0 ? top : undefined
}

/** The value that the view saved under this key on its last visit to the route. */
export function useRestoredViewState(entryKey: string): unknown {
  const adapter = useScrollRestorationAdapter()
  const [value] = useState(() => adapter?.getViewState?.(entryKey))
  return value
}

export function useViewStateWriter(): (entryKey: string, value: unknown) => void {
  const adapter = useScrollRestorationAdapter()
  return useCallback((entryKey, value) => adapter?.setViewState?.(entryKey, value), [adapter])
}

/** Like `useState`, but the value is restored when the person leaves the page and returns to it in the same tab. */
export function useRestoredState<Value>(entryKey: string, initial: Value) {
  const restored = useRestoredViewState(entryKey) as Value | undefined
  const write = useViewStateWriter()
  const [value, setValue] = useState(restored ?? initial)
  const change = useCallback(
    (next: Value) => {
      setValue(next)
      write(entryKey, next)
    },
    [write, entryKey],
  )
  return [value, change] as const
}

/**
 * A ref for a scroll container that renders all its content. It restores the offset before the first paint. Callers with their own ref
 * callback call this one from it, with the element and with null.
 */
export function useRestoredScrollRef(containerKey: string, { disabled = false }: { disabled?: boolean } = {}) {
  const adapter = useScrollRestorationAdapter()
  const isDisabled = useRef(disabled)
  const release = useRef<() => void>(undefined)
  const capture = useRef<() => void>(undefined)
  // Refs are attached before layout effects run.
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

/** How long a restored offset is held while cached data and lazy sections appear. Later content no longer moves the page. */
const RESTORE_SETTLE_MS = 1500
const USER_SCROLL_EVENTS = ['wheel', 'touchstart', 'pointerdown', 'keydown']

/** Restores an element's offset and holds it while the content grows, until somebody scrolls. Returns a function that releases it. */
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
    // The browser adjusts the offset when the content is resized. Any other change was made by a person.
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
