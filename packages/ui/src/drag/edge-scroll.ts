import type { Point } from './marks.ts'

/** How near to an edge, in px, the list begins to move. */
const EDGE = 56
/** At the edge itself, in px per ms. */
const TOP_SPEED = 1.6

interface Axis {
  position: 'scrollLeft' | 'scrollTop'
  visible: 'clientWidth' | 'clientHeight'
  whole: 'scrollWidth' | 'scrollHeight'
  overflow: 'overflowX' | 'overflowY'
  start: 'left' | 'top'
  point: 'x' | 'y'
}
const AXES: Axis[] = [
  {
    position: 'scrollLeft',
    visible: 'clientWidth',
    whole: 'scrollWidth',
    overflow: 'overflowX',
    start: 'left',
    point: 'x',
  },
  {
    position: 'scrollTop',
    visible: 'clientHeight',
    whole: 'scrollHeight',
    overflow: 'overflowY',
    start: 'top',
    point: 'y',
  },
]

/**
 * Scrolls what lies under the pointer when it is held near an edge, the faster the nearer. An edge that the pointer was not moved
 * towards stays still: whoever picks up the last card in sight and goes up wants no scrolling down.
 */
export function scrollAtEdges(under: Element, point: Point, origin: Point, elapsed: number): boolean {
  return AXES.map((axis) => scrollAlong(axis, under, point, origin, elapsed)).includes(true)
}

function scrollAlong(axis: Axis, under: Element, point: Point, origin: Point, elapsed: number) {
  const at = point[axis.point]
  for (let element: Element | null = under; element; element = element.parentElement) {
    const [visible, whole] = [element[axis.visible], element[axis.whole]]
    if (whole <= visible || !/auto|scroll/.test(getComputedStyle(element)[axis.overflow])) continue
    const start = element.getBoundingClientRect()[axis.start]
    const edge = Math.min(EDGE, visible / 4)
    const [before, after] = [start + edge - at, at - (start + visible - edge)]
    const way = before > 0 ? -1 : 1
    const depth = Math.min(Math.max(before, after) / edge, 1)
    if (depth <= 0 || (at - origin[axis.point]) * way <= 0) continue
    const held = element[axis.position]
    element[axis.position] = held + way * Math.ceil(depth ** 2 * TOP_SPEED * elapsed)
    if (element[axis.position] !== held) return true
  }
  return false
}
