import { clamp } from '@quorvel/core/lib/clamp.ts'
import { flushSync } from 'react-dom'
import { dropTarget } from './drop-target.ts'
import { scrollAtEdges, visiblePart } from './edge-scroll.ts'
import { findTarget, isBackInPlace } from './find-target.ts'
import { followPointer } from './follow-pointer.ts'
import { createGap } from './gap.ts'
import { itemId, surroundings, type Point } from './marks.ts'

export interface DragHandlers {
  /** The pointer has moved far enough for this to be no click. */
  onStart: (id: string) => void
  /** The target has changed. See `findTarget`. */
  onOver: (id: string, over: string | null) => void
  onEnd: (id: string, over: string | null) => void
  /** Escape was pressed, or the window has lost the pointer. */
  onCancel: (id: string) => void
}

export interface DragDependencies {
  area: HTMLElement
  handlers: () => DragHandlers
  /** Draws what follows the pointer, and answers with it. */
  showCopy: (id: string) => HTMLElement
  /** Lands the copy in its slot, which is null when the page doesn't show it. */
  land: (copy: HTMLElement, slot: HTMLElement | null) => void
}

const pointOf = ({ clientX: x, clientY: y }: MouseEvent): Point => ({ x, y })

/** From the moment when the pointer has gone its first few pixels to the drop. Answers with what ends it when the page goes away. */
export function startDrag(
  item: HTMLElement,
  press: PointerEvent,
  first: PointerEvent,
  dependencies: DragDependencies,
): () => void {
  const { area, handlers } = dependencies
  const [id, kind, origin] = [itemId(item), item.getAttribute('data-drag-kind')!, pointOf(press)]
  const around = surroundings(area, kind)
  const gap = createGap(around, id)
  const taken = item.getBoundingClientRect()
  const visible = visiblePart(area, item)
  const listeners = new AbortController()
  let [pointer, over, marked, isStale] = [pointOf(first), null as string | null, null as HTMLElement | null, true]
  let [frame, drawnAt] = [0, performance.now()]

  flushSync(() => handlers().onStart(id))
  const copy = dependencies.showCopy(id)

  const mark = () => {
    if (marked?.isConnected && itemId(marked) === id) return
    marked?.removeAttribute('data-dragged')
    marked = around.find(id)
    marked?.setAttribute('data-dragged', '')
  }

  // The point that was taken stays under the pointer, unless the copy is smaller than what it stands for.
  const { width, height } = copy.getBoundingClientRect()
  const held = { x: Math.min(origin.x - taken.left, width * 0.9), y: Math.min(origin.y - taken.top, height * 0.9) }
  const follow = () => {
    copy.style.translate = `${pointer.x - held.x}px ${pointer.y - held.y}px`
  }

  /** The pointer, or where it left what can be seen: beyond the edges lists go on scrolling, and hidden ones take nothing in. */
  const aimedAt = (): Point => {
    const { left, right, top, bottom } = visible()
    return {
      x: clamp(pointer.x, left + 1, right - 1),
      y: clamp(pointer.y, top + 1, bottom - 1),
    }
  }

  const aim = (elapsed = 0) => {
    isStale = false
    const point = aimedAt()
    const under = document.elementsFromPoint(point.x, point.y)
    // The scroll event brings the next look.
    scrollAtEdges(under[0], point, origin, elapsed)
    const next = findTarget(around, point, under)
    if (next === over) return
    over = next
    gap.open(over, () =>
      flushSync(() => {
        dropTarget.setState({ over })
        handlers().onOver(id, over)
      }),
    )
    mark()
    redraws.takeRecords()
  }

  const draw = (now: number) => {
    if (isStale) aim(Math.min(now - drawnAt, 50))
    drawnAt = now
    frame = requestAnimationFrame(draw)
  }

  // A virtual list draws other rows while it is scrolled: they make room too.
  const redraws = new MutationObserver(() => {
    mark()
    gap.open(over, () => {})
    isStale = true
  })
  const stop = () => {
    if (listeners.signal.aborted) return
    listeners.abort()
    redraws.disconnect()
    cancelAnimationFrame(frame)
    dropTarget.setState({ over: null })
  }

  const finish = (tell: () => void) => {
    gap.close(over, () =>
      flushSync(() => {
        stop()
        tell()
      }),
    )
    marked?.removeAttribute('data-dragged')
    dependencies.land(copy, around.find(id))
  }
  const drop = (event: PointerEvent) => {
    pointer = pointOf(event)
    aim()
    const target = isBackInPlace(around, around.find(id), over, pointer) ? id : over
    finish(() => handlers().onEnd(id, target))
  }
  const cancel = () => finish(() => handlers().onCancel(id))

  const { signal } = listeners
  followPointer(press, signal, {
    move: (event) => {
      pointer = pointOf(event)
      isStale = true
      follow()
    },
    drop,
    cancel,
  })
  addEventListener('scroll', () => (isStale = true), { signal, capture: true })

  mark()
  follow()
  // While the copy has the pointer, nothing below it lights up or opens its tooltip.
  copy.setPointerCapture(press.pointerId)
  redraws.observe(area, { childList: true, subtree: true, attributeFilter: ['data-drag-item'] })
  frame = requestAnimationFrame(draw)
  return stop
}
