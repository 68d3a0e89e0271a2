import type { Range, WindowedRange } from './use-windowed-range.ts'
import { windowAt } from './window-at.ts'
import { startsOf, type StackItems } from './stack-items.ts'
import { watchScroller, type Sight, type Watcher } from './watch-scroller.ts'

export interface StackWindow extends StackItems {
  /** The overscan beyond the scroller's edges, in pixels. These items render after the visible ones. */
  margin: number
  /** Several stacks share this scroller, so it can't be scrolled to compensate when one of them grows. */
  isOneOfSeveral?: boolean
}

/** The rendered state of a stack. */
type Shown = StackWindow & WindowedRange

interface Places {
  keys: readonly string[]
  starts: Float64Array
}

const none: Range = [0, 0]
export const NOTHING_DRAWN: WindowedRange = { range: none, isFastScroll: false }

/** Measures an element's items and decides which of them to render. */
export class StackWatcher implements Watcher {
  readonly stop: () => void
  readonly #look: () => void
  readonly #element: HTMLElement
  readonly #draw: (drawn: WindowedRange) => void
  #shown!: Shown
  #wanted = NOTHING_DRAWN
  /** The stack's total height when its items were last measured. Null after a rerender. */
  #measuredHeight: number | null = null
  #places: Places = { keys: [], starts: new Float64Array(1) }

  constructor(element: HTMLElement, draw: (drawn: WindowedRange) => void) {
    this.#element = element
    this.#draw = draw
    const { look, stop } = watchScroller(element.closest('[data-tab-scroll-root]')!, element, this)
    this.#look = look
    this.stop = stop
  }

  /** Call this after each render. */
  follow(shown: Shown): void {
    this.#shown = shown
    this.#measuredHeight = null
    this.#look()
  }

  measure({ top }: Sight): number {
    const { keys, heights, range, isFastScroll, isOneOfSeveral } = this.#shown
    const box = this.#element.getBoundingClientRect()
    if (box.height === this.#measuredHeight) return 0
    this.#measuredHeight = box.height
    if (!isFastScroll)
      for (const [place, item] of [...this.#element.children].entries())
        heights.set(keys[range[0] + place]!, item.getBoundingClientRect().height)
    const before = this.#places
    this.#places = { keys, starts: startsOf(this.#shown) }
    return isOneOfSeveral ? 0 : shiftAt(top - box.top, before, this.#places)
  }

  plan(sight: Sight) {
    const { next, isUrgent } = nextDrawn(this.#shown, this.#places.starts, this.#element.getBoundingClientRect(), sight)
    // A deferred render becomes immediate once its items are visible.
    if (isSame(next, this.#wanted) && (!isUrgent || isSame(next, this.#shown))) return undefined
    this.#wanted = next
    return { isUrgent, draw: () => this.#draw(this.#wanted) }
  }
}

/**
 * How far the item at an offset has moved because items above it were added, removed or remeasured. Returns nothing if its neighbours have
 * changed, because then somebody has moved the item itself.
 */
function shiftAt(offset: number, before: Places, now: Places): number {
  const [index] = windowAt(before.starts, offset, offset, 0)
  const moved = index === 0 ? -1 : now.keys.indexOf(before.keys[index]!)
  return moved > 0 && now.keys[moved - 1] === before.keys[index - 1] ? now.starts[moved]! - before.starts[index]! : 0
}

const isSame = (one: WindowedRange, other: WindowedRange) =>
  one.range[0] === other.range[0] && one.range[1] === other.range[1] && one.isFastScroll === other.isFastScroll

const isEmpty = ([from, to]: Range) => from >= to

/** The most overscan items rendered per frame on either side, because laying out a whole column would delay the frame. */
const AT_A_TIME = 4

/** Missing visible items render immediately, overscan items in small steps. */
function nextDrawn(shown: Shown, starts: Float64Array, box: DOMRect, { top, bottom, isFastScroll }: Sight) {
  const within = (margin: number): Range => {
    const [start, end] = [top - box.top - margin, bottom - box.top + margin]
    if (end <= 0 || start >= starts.at(-1)!) return none
    const [from, to] = windowAt(starts, start, end, 0)
    return [shown.isOneOfSeveral && !isFastScroll ? firstUnmeasured(shown, from) : from, to]
  }
  const aside = Math.max(-box.right, box.left - innerWidth)
  const seen = aside < 0 ? within(0) : none
  if (isFastScroll) return { next: { range: seen, isFastScroll }, isUrgent: true }

  // A stack outside the window can't be scrolled into view, unless it shares its scroller.
  const margin = aside < 0 || shown.isOneOfSeveral || shown.margin === Infinity ? shown.margin : 0
  const near = within(margin)
  const [from, to] = shown.range
  const kept: Range = shown.isFastScroll ? none : [Math.max(from, near[0]), Math.min(to, near[1])]
  const isThere = isEmpty(seen) || (from <= seen[0] && seen[1] <= to)
  if (isThere && !shown.isFastScroll) {
    const first = Math.max(near[0], within(0)[0])
    const [start, end] = isEmpty(kept) ? [first, first] : kept
    // Stacks far outside the window keep their rendered items but get no new ones.
    const more = shown.isOneOfSeveral && aside > box.width ? 0 : AT_A_TIME
    const range: Range = [Math.max(near[0], start - more), Math.min(near[1], end + more)]
    return { next: { range, isFastScroll }, isUrgent: false }
  }
  const isApart = isEmpty(kept) || kept[1] < seen[0] || kept[0] > seen[1]
  const range: Range = isApart ? seen : [Math.min(seen[0], kept[0]), Math.max(seen[1], kept[1])]
  return { next: { range, isFastScroll }, isUrgent: !isThere }
}

/** The size of a server page. */
const MOST_UNMEASURED = 50

/** Renders skipped items once to measure them. Measured only while scrolling back up, each would shift the items below it. */
function firstUnmeasured({ keys, heights }: StackItems, from: number): number {
  let first = from
  while (first > 0 && from - first < MOST_UNMEASURED && !heights.has(keys[first - 1]!)) first -= 1
  return from - first < MOST_UNMEASURED ? first : from
}
