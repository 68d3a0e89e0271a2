import { startTransition } from 'react'
import { flushSync } from 'react-dom'

/** What can be seen through a scroller, in the window's coordinates. */
export interface Sight {
  top: number
  bottom: number
  /** One jump follows the other, as under a dragged scroll bar. */
  isFastScroll: boolean
}

/** Something in a scroller that draws only a part of itself. Both functions read the page, and leave it as it is. */
export interface Watcher {
  /** Answers by how many pixels that which lies above the sight has grown. */
  measure: (sight: Sight) => number
  /** What is to be drawn, if anything. */
  plan: (sight: Sight) => { draw: () => void; isUrgent: boolean } | undefined
}

/** Jumps that are no further apart make a rush, which is over after a rest. */
const RUSH_MS = 250
const REST_MS = 80

/** The pointer comes before the wheel, also to a scroller that has slid into the window. */
const EVENTS = ['scroll', 'pointerenter']

const watches = new WeakMap<HTMLElement, ScrollerWatch>()
const due = new Set<ScrollerWatch>()

class ScrollerWatch {
  readonly watchers = new Set<Watcher>()
  readonly #scroller: HTMLElement
  readonly #sizes = new ResizeObserver(() => this.#lookInFrame())
  #top: number | undefined
  #jumpedAt = -Infinity
  #isFastScroll = false
  #rest = 0

  constructor(scroller: HTMLElement) {
    this.#scroller = scroller
    this.#sizes.observe(scroller)
    for (const type of EVENTS) scroller.addEventListener(type, this.#lookInFrame, { passive: true })
  }

  add(watcher: Watcher, element: HTMLElement): () => void {
    this.watchers.add(watcher)
    this.#sizes.observe(element)
    return () => {
      this.watchers.delete(watcher)
      this.#sizes.unobserve(element)
      if (this.watchers.size > 0) return
      clearTimeout(this.#rest)
      this.#sizes.disconnect()
      for (const type of EVENTS) this.#scroller.removeEventListener(type, this.#lookInFrame)
      watches.delete(this.#scroller)
    }
  }

  readonly look = (): void => {
    if (due.size === 0) queueMicrotask(drawDue)
    due.add(this)
  }

  readonly #lookInFrame = (): void => void requestAnimationFrame(this.look)

  plans() {
    // A hidden page has no heights to tell.
    if (this.#scroller.clientHeight === 0) return []
    const { top, bottom } = this.#scroller.getBoundingClientRect()
    const sight = { top, bottom: Math.min(bottom, top + innerHeight), isFastScroll: this.#followPace() }
    const grown = [...this.watchers].reduce((sum, watcher) => sum + watcher.measure(sight), 0)
    // What people look at stays where it is. At the very end the browser has seen to it that a loss is made up for.
    const { scrollTop, scrollHeight, clientHeight } = this.#scroller
    if (grown >= 1 || (grown <= -1 && scrollTop + clientHeight < scrollHeight - 1)) this.#scroller.scrollTop += grown
    this.#top = this.#scroller.scrollTop
    return [...this.watchers].flatMap((watcher) => watcher.plan(sight) ?? [])
  }

  #followPace(): boolean {
    const { scrollTop, clientHeight } = this.#scroller
    if (Math.abs(scrollTop - (this.#top ?? scrollTop)) < clientHeight / 2) return this.#isFastScroll
    this.#isFastScroll = performance.now() - this.#jumpedAt < RUSH_MS
    this.#jumpedAt = performance.now()
    clearTimeout(this.#rest)
    this.#rest = window.setTimeout(() => {
      this.#isFastScroll = false
      this.look()
    }, REST_MS)
    return this.#isFastScroll
  }
}

let later: (() => void)[] = []

/** All read before any of them draws: the page is laid out once, and not once for each. */
function drawDue(): void {
  const plans = [...due].flatMap((watch) => watch.plans())
  due.clear()
  const urgent = plans.filter(({ isUrgent }) => isUrgent)
  if (urgent.length < plans.length && later.length === 0) requestAnimationFrame(drawLater)
  later.push(...plans.flatMap(({ draw, isUrgent }) => (isUrgent ? [] : draw)))
  if (urgent.length > 0) flushSync(() => urgent.forEach(({ draw }) => draw()))
}

/** Begins once the frame has been painted, and gives way to the next one. */
function drawLater(): void {
  const draws = later
  later = []
  for (const draw of draws) startTransition(draw)
}

/** Asks a watcher whenever the scroller around its element moves, or one of both changes its size. `look` asks before the next paint. */
export function watchScroller(scroller: HTMLElement, element: HTMLElement, watcher: Watcher) {
  const watch = watches.get(scroller) ?? new ScrollerWatch(scroller)
  watches.set(scroller, watch)
  return { look: watch.look, stop: watch.add(watcher, element) }
}
