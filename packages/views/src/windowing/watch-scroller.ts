import { startTransition } from 'react'
import { flushSync } from 'react-dom'

/** The visible part of a scroller, in window coordinates. */
export interface Sight {
  top: number
  bottom: number
  /** True while jumps follow each other quickly, as with a dragged scrollbar. */
  isFastScroll: boolean
}

/** A windowed list inside a scroller. Both functions only read the DOM and must not change it. */
export interface Watcher {
  /** Returns how many pixels the content above the visible part has grown. */
  measure: (sight: Sight) => number
  /** Returns the render to perform, if any. */
  plan: (sight: Sight) => { draw: () => void; isUrgent: boolean } | undefined
}

/** Jumps at most `RUSH_MS` apart count as fast scrolling, which ends after `REST_MS` without one. */
const RUSH_MS = 250
const REST_MS = 80

/** A pointer move always precedes a wheel event, even over a scroller that has just moved into the window. */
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
    // A list moves without scrolling if something above it changes its height.
    for (const content of scroller.children) this.#sizes.observe(content)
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
    // Elements of a hidden page have no height.
    if (this.#scroller.clientHeight === 0) return []
    const { top, bottom } = this.#scroller.getBoundingClientRect()
    const sight = { top, bottom: Math.min(bottom, top + innerHeight), isFastScroll: this.#followPace() }
    const grown = [...this.watchers].reduce((sum, watcher) => sum + watcher.measure(sight), 0)
    // Keeps the visible content in place. At the very end, the browser has already corrected the position after a shrink.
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

/** All watchers measure before any of them renders, so that the browser computes only one layout. */
function drawDue(): void {
  const plans = [...due].flatMap((watch) => watch.plans())
  due.clear()
  const urgent = plans.filter(({ isUrgent }) => isUrgent)
  if (urgent.length < plans.length && later.length === 0) requestAnimationFrame(drawLater)
  later.push(...plans.flatMap(({ draw, isUrgent }) => (isUrgent ? [] : draw)))
  if (urgent.length > 0) flushSync(() => urgent.forEach(({ draw }) => draw()))
}

/** Starts after the frame has been painted, and yields to the next frame. */
function drawLater(): void {
  const draws = later
  later = []
  for (const draw of draws) startTransition(draw)
}

/**
 * Runs a watcher when its scroller scrolls, or when the scroller, its content or the element is resized. `look` runs the
 * watcher before the next paint.
 */
export function watchScroller(scroller: HTMLElement, element: HTMLElement, watcher: Watcher) {
  const watch = watches.get(scroller) ?? new ScrollerWatch(scroller)
  watches.set(scroller, watch)
  return { look: watch.look, stop: watch.add(watcher, element) }
}
