import type { Range, WindowedRange } from './use-windowed-range.ts'
import { windowAt } from './window-at.ts'
import { startsOf, type StackItems } from './stack-items.ts'
import { watchScroller, type Sight, type Watcher } from './watch-scroller.ts'

export interface StackWindow extends StackItems {
  /** How far beyond the edges of its scroller items are drawn, in pixels. They follow those that can be seen. */
  margin: number
  /** Others stand beside it in the same scroller, which can't be moved to make up for what one of them gains. */
  isOneOfSeveral?: boolean
}

/** A stack as it stands on the page. */
type Shown = StackWindow & WindowedRange

interface Places {
  keys: readonly string[]
  starts: Float64Array
}

const none: Range = [0, 0]
export const NOTHING_DRAWN: WindowedRange = { range: none, isFastScroll: false }

/** Measures the items in an element, and says which of them are to be drawn. */
export class StackWatcher implements Watcher {
  readonly stop: () => void
  readonly #look: () => void
  readonly #element: HTMLElement
  readonly #draw: (drawn: WindowedRange) => void
  #shown!: Shown
  #wanted = NOTHING_DRAWN
  /** Of the whole stack when its items were measured. Null once it has been drawn anew. */
  #measuredHeight: number | null = null
  #places: Places = { keys: [], starts: new Float64Array(1) }

  constructor(element: HTMLElement, draw: (drawn: WindowedRange) => void) {
    this.#element = element
    this.#draw = draw
    const { look, stop } = watchScroller(element.closest('[data-tab-scroll-root]')!, element, this)
    this.#look = look
    this.stop = stop
  }

  /** To be told after each drawing. */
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
    // What was left for later is drawn at once when it has become urgent.
    if (isSame(next, this.#wanted) && (!isUrgent || isSame(next, this.#shown))) return undefined
    this.#wanted = next
    return { isUrgent, draw: () => this.#draw(this.#wanted) }
  }
}

/**
 * How far the item at an offset has moved, since those above it came, went or turned out to be of another height. Nothing when it has
 * changed its neighbours: then it is the one that somebody has moved.
 */
function shiftAt(offset: number, before: Places, now: Places): number {
  const [index] = windowAt(before.starts, offset, offset, 0)
  const moved = index === 0 ? -1 : now.keys.indexOf(before.keys[index]!)
  return moved > 0 && now.keys[moved - 1] === before.keys[index - 1] ? now.starts[moved]! - before.starts[index]! : 0
}

const isSame = (one: WindowedRange, other: WindowedRange) =>
  one.range[0] === other.range[0] && one.range[1] === other.range[1] && one.isFastScroll === other.isFastScroll

const isEmpty = ([from, to]: Range) => from >= to

/** On either side. A whole column that is laid out in one frame would make that frame late. */
const AT_A_TIME = 4

/** What can be seen and is not there is urgent. What is only near follows bit by bit. */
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

  // Nobody scrolls what stands beside the window, unless it shares its scroller.
  const margin = aside < 0 || shown.isOneOfSeveral || shown.margin === Infinity ? shown.margin : 0
  const near = within(margin)
  const [from, to] = shown.range
  const kept: Range = shown.isFastScroll ? none : [Math.max(from, near[0]), Math.min(to, near[1])]
  const isThere = isEmpty(seen) || (from <= seen[0] && seen[1] <= to)
  if (isThere && !shown.isFastScroll) {
    const first = Math.max(near[0], within(0)[0])
    const [start, end] = isEmpty(kept) ? [first, first] : kept
    // Of many side by side, those far from the window keep what they have, and get no more.
    const more = shown.isOneOfSeveral && aside > box.width ? 0 : AT_A_TIME
    const range: Range = [Math.max(near[0], start - more), Math.min(near[1], end + more)]
    return { next: { range, isFastScroll }, isUrgent: false }
  }
  const isApart = isEmpty(kept) || kept[1] < seen[0] || kept[0] > seen[1]
  const range: Range = isApart ? seen : [Math.min(seen[0], kept[0]), Math.max(seen[1], kept[1])]
  return { next: { range, isFastScroll }, isUrgent: !isThere }
}

/** As many as one page of the server brings. */
const MOST_UNMEASURED = 50

/** Items that somebody has leapt over are drawn once: measured on the way back up, each would push those below it. */
function firstUnmeasured({ keys, heights }: StackItems, from: number): number {
  let first = from
  while (first > 0 && from - first < MOST_UNMEASURED && !heights.has(keys[first - 1]!)) first -= 1
  return from - first < MOST_UNMEASURED ? first : from
}
