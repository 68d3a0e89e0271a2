/** Rows within this distance of the viewport are rendered. */
const MARGIN_PX = 800
/** The time per frame for rendering rows, so that scrolling stays smooth. */
const BUDGET_MS = 3

export interface WatchedRow {
  /** Called when the row must render its content. */
  enter: () => void
  /** Called when the row is far from the viewport and may unmount its content. */
  leave: () => void
  resize: (height: number) => void
}

/** Decides which rows of a scroll container render their content: those near the viewport. */
class NearRows {
  readonly #rows = new Map<Element, WatchedRow>()
  readonly #waiting = new Set<Element>()
  readonly #scroller: HTMLElement
  readonly #observer: IntersectionObserver
  readonly #sizes = new ResizeObserver((entries) => {
    for (const { target, borderBoxSize } of entries) this.#rows.get(target)?.resize(borderBoxSize[0]!.blockSize)
  })
  #isDrawing = false

  constructor(scroller: HTMLElement) {
    this.#scroller = scroller
    this.#observer = new IntersectionObserver((entries) => this.#receive(entries), {
      root: scroller,
      rootMargin: `${MARGIN_PX}px 0px`,
    })
  }

  watch(element: Element, row: WatchedRow): () => void {
    this.#rows.set(element, row)
    this.#observer.observe(element)
    this.#sizes.observe(element)
    return () => {
      this.#rows.delete(element)
      this.#waiting.delete(element)
      this.#observer.unobserve(element)
      this.#sizes.unobserve(element)
    }
  }

  #receive(entries: IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting) {
        this.#waiting.add(target)
        continue
      }
      // While the user drags the scrollbar, most rows leave the viewport before they have rendered.
      this.#waiting.delete(target)
      this.#rows.get(target)?.leave()
    }
    this.#drawSoon()
  }

  #drawSoon(): void {
    if (this.#isDrawing || this.#waiting.size === 0) return
    this.#isDrawing = true
    requestAnimationFrame(() => this.#draw())
  }

  /** Renders the rows closest to the middle first, for as long as the budget lasts. */
  #draw(): void {
    this.#isDrawing = false
    const beganAt = performance.now()
    const middle = this.#scroller.getBoundingClientRect().top + this.#scroller.clientHeight / 2
    const distance = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect()
      return Math.max(top - middle, middle - bottom, 0)
    }
    const next = [...this.#waiting].map((element) => ({ element, distance: distance(element) }))
    for (const { element } of next.toSorted((one, other) => one.distance - other.distance)) {
      if (performance.now() - beganAt > BUDGET_MS) break
      this.#waiting.delete(element)
      this.#rows.get(element)?.enter()
    }
    this.#drawSoon()
  }
}

const known = new WeakMap<HTMLElement, NearRows>()

/** Tells a row when to mount and unmount its content. All rows of a scroll container share one observer. */
export function watchNearness(scroller: HTMLElement, element: Element, row: WatchedRow): () => void {
  const rows = known.get(scroller) ?? new NearRows(scroller)
  known.set(scroller, rows)
  return rows.watch(element, row)
}
