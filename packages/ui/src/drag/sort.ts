import { clamp } from '@quorvel/core/lib/clamp.ts'
import { flushSync } from 'react-dom'
import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '../lib/motion.ts'
import { scrollAtEdges } from './edge-scroll.ts'
import { followPointer } from './follow-pointer.ts'
import { itemId } from './marks.ts'

const WAYS = {
  horizontal: {
    start: 'left',
    end: 'right',
    pointer: 'clientX',
    offset: 'offsetLeft',
    length: 'offsetWidth',
    by: (way: number) => `${way}px`,
  },
  vertical: {
    start: 'top',
    end: 'bottom',
    pointer: 'clientY',
    offset: 'offsetTop',
    length: 'offsetHeight',
    by: (way: number) => `0 ${way}px`,
  },
} as const

export type SortWay = keyof typeof WAYS

/** Returns all entries with which the item can change places, including the item itself. */
export const sortedEntries = (list: Element, item: Element): HTMLElement[] => {
  const kind = CSS.escape(item.getAttribute('data-drag-kind')!)
  return [...list.querySelectorAll<HTMLElement>(`[data-drag-kind=${kind}][data-drag-target]`)]
}

/**
 * Moves an entry within its list while the others make room. `onMove` receives the entry at whose position it was
 * dropped. Returns a function that stops the drag, for example on unmount.
 */
export function startSort(
  list: HTMLElement,
  item: HTMLElement,
  press: PointerEvent,
  first: PointerEvent,
  sorted: SortWay,
  onMove: (id: string, over: string) => void,
): () => void {
  const { start, end, pointer: at, offset, length, by } = WAYS[sorted]
  const entries = () => sortedEntries(list, item)
  const startOf = (entry: HTMLElement) => entry.getBoundingClientRect()[start]
  /** Returns the middle of the entry's position in the layout, without animations. */
  const middleOf = (entry: HTMLElement) => entry[offset] + entry[length] / 2

  const origin = { x: press.clientX, y: press.clientY }
  const held = press[at] - startOf(item)
  const listeners = new AbortController()
  const glides = new Map<HTMLElement, Animation>()
  let [pointer, moved, over] = [first, 0, item]
  let [frame, drawnAt] = [0, performance.now()]

  const glide = (entry: HTMLElement, from: string, to: string) => {
    if (prefersReducedMotion()) return
    const timing = { duration: UI_MOTION_DURATION.fast * 1000, easing: UI_EASE_OUT_CSS }
    glides.set(entry, entry.animate({ translate: [from, to] }, timing))
  }

  const makeRoom = () => {
    const all = entries()
    const [from, to] = [all.indexOf(item), all.indexOf(over)]
    const beside = all[from + Math.sign(to - from)]
    const isAhead = to > from
    const room = !beside || from < 0 ? 0 : item[offset] - beside[offset] + (isAhead ? 0 : item[length] - beside[length])
    for (const [index, entry] of all.entries()) {
      if (entry === item) continue
      const isBetween = isAhead ? index > from && index <= to : index < from && index >= to
      const place = isBetween && room !== 0 ? by(room) : ''
      if (entry.style.translate === place) continue
      const shown = getComputedStyle(entry).translate
      entry.style.translate = place
      glide(entry, shown, place || 'none')
    }
  }

  const updatePosition = (elapsed: number) => {
    const box = list.getBoundingClientRect()
    const point = {
      x: clamp(pointer.clientX, box.left, box.right),
      y: clamp(pointer.clientY, box.top, box.bottom),
    }
    scrollAtEdges(list, point, origin, elapsed)
    // The start must be measured again, because the list may have scrolled.
    const place = startOf(item) - moved
    moved = clamp(pointer[at] - held, box[start], box[end] - item[length]) - place
    item.style.translate = by(moved)

    const middle = middleOf(item) + moved
    const distance = (entry: HTMLElement) => Math.abs(middleOf(entry) - middle)
    const next = entries().reduce((best, entry) => (distance(entry) < distance(best) ? entry : best), item)
    if (next === over) return
    over = next
    makeRoom()
  }

  const draw = (now: number) => {
    updatePosition(Math.min(now - drawnAt, 50))
    drawnAt = now
    frame = requestAnimationFrame(draw)
  }

  const stop = () => {
    listeners.abort()
    cancelAnimationFrame(frame)
  }

  const finish = (tell: () => void) => {
    if (listeners.signal.aborted) return
    stop()
    const seen = new Map(entries().map((entry) => [itemId(entry), startOf(entry)]))
    for (const animation of glides.values()) animation.cancel()
    for (const entry of [item, ...entries()]) entry.style.translate = ''
    item.removeAttribute('data-dragged')
    flushSync(tell)
    for (const entry of entries()) {
      const way = (seen.get(itemId(entry)) ?? startOf(entry)) - startOf(entry)
      if (Math.abs(way) >= 1) glide(entry, by(way), 'none')
    }
  }

  followPointer(press, listeners.signal, {
    move: (event) => {
      pointer = event
    },
    drop: (event) => {
      pointer = event
      updatePosition(0)
      finish(() => {
        if (over !== item) onMove(itemId(item), itemId(over))
      })
    },
    cancel: () => finish(() => {}),
  })
  item.setAttribute('data-dragged', '')
  // Captures the pointer, so that other elements show no hover style or tooltip.
  item.setPointerCapture(press.pointerId)
  frame = requestAnimationFrame(draw)
  return stop
}
