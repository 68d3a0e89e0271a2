import type { Point } from './marks.ts'

/** The distance from an edge, in px, at which scrolling starts. */
const EDGE = 56
/** The speed at the edge itself, in px per ms. */
const TOP_SPEED = 1.6

interface Axis {
  position: 'scrollLeft' | 'scrollTop'
  visible: 'clientWidth' | 'clientHeight'
  overflow: 'overflowX' | 'overflowY'
  start: 'left' | 'top'
  point: 'x' | 'y'
}
const AXES: Axis[] = [
  {
    position: 'scrollLeft',
    visible: 'clientWidth',
    overflow: 'overflowX',
    start: 'left',
    point: 'x',
  },
  {
    position: 'scrollTop',
    visible: 'clientHeight',
    overflow: 'overflowY',
    start: 'top',
    point: 'y',
  },
]

const scrolls = (element: Element, { overflow }: Axis) => /auto|scroll/.test(getComputedStyle(element)[overflow])

/** Returns the scrollable elements that contain the given one, from the innermost to the outermost. */
function* scrollersAround(element: Element | undefined, axes: Axis[]) {
  for (let at: Element | null | undefined = element; at; at = at.parentElement)
    if (axes.some((axis) => scrolls(at, axis))) yield at
}

/** Returns a function that measures the visible part of the list or board in which the item can be dragged. */
export function visiblePart(area: Element, item: Element): () => DOMRect {
  const scrollers = [...scrollersAround(item, AXES)]
  const scroller = scrollers.findLast((each) => area.contains(each)) ?? scrollers[0] ?? document.documentElement
  return () => scroller.getBoundingClientRect()
}

/**
 * Scrolls the container under the pointer when it is near an edge, faster the closer it is. Only scrolls towards an
 * edge if the pointer has moved in that direction: a drag that starts at the bottom edge and moves up must not scroll
 * down.
 */
export function scrollAtEdges(under: Element | undefined, point: Point, origin: Point, elapsed: number): void {
  for (const axis of AXES) scrollAlong(axis, under, point, origin, elapsed)
}

function scrollAlong(axis: Axis, under: Element | undefined, point: Point, origin: Point, elapsed: number) {
  const at = point[axis.point]
  for (const scroller of scrollersAround(under, [axis])) {
    const start = scroller.getBoundingClientRect()[axis.start]
    const edge = Math.min(EDGE, scroller[axis.visible] / 4)
    const [before, after] = [start + edge - at, at - (start + scroller[axis.visible] - edge)]
    const way = before > 0 ? -1 : 1
    const depth = Math.min(Math.max(before, after) / edge, 1)
    if (depth <= 0 || (at - origin[axis.point]) * way <= 0) continue
    const held = scroller[axis.position]
    scroller[axis.position] = held + way * Math.ceil(depth ** 2 * TOP_SPEED * elapsed)
    // If this container is at its end, the next outer one is scrolled.
    if (scroller[axis.position] !== held) return
  }
}
