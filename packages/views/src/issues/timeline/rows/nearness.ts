/** Rows are drawn before they come into sight. */
const MARGIN_PX = 800

type Report = (isNear: boolean, height: number) => void

interface Watcher {
  observer: IntersectionObserver
  reports: Map<Element, Report>
}
const watchers = new WeakMap<HTMLElement, Watcher>()

function watcherOf(scroller: HTMLElement): Watcher {
  const held = watchers.get(scroller)
  if (held) return held
  const reports = new Map<Element, Report>()
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting, boundingClientRect } of entries)
        reports.get(target)?.(isIntersecting, boundingClientRect.height)
    },
    { root: scroller, rootMargin: `${MARGIN_PX}px 0px` },
  )
  const watcher = { observer, reports }
  watchers.set(scroller, watcher)
  return watcher
}

/** Tells when a row comes near to what is seen, and when it leaves. One observer serves all rows of a page. */
export function watchNearness(scroller: HTMLElement, row: Element, report: Report): () => void {
  const { observer, reports } = watcherOf(scroller)
  reports.set(row, report)
  observer.observe(row)
  return () => {
    reports.delete(row)
    observer.unobserve(row)
  }
}
