import { listenForUserScroll } from './user-scroll.ts'

/** How many frames the target has to be rendered, and then to stay in its place while the rows around it take their true heights. */
const MOUNT_FRAMES = 60
const ALIGN_FRAMES = 30
/** The rows in view are rendered one a frame, and each can move the target. */
const SETTLED_FRAMES = 10
/** Between the target and the edge of the view. */
export const EDGE_PX = 16

interface TimelineScroll {
  container: HTMLElement
  /** Called in each frame, as the target may not be rendered yet. */
  findTarget: () => HTMLElement | null
  /** The row that renders the target once it is in view. */
  findRow: () => HTMLElement | null
  /** The wanted distance between the tops of target and container. In the middle of the view without it. */
  placeOf?: (target: HTMLElement) => number
  /** Begins before the next paint, for a page that opens at the target. */
  immediately?: boolean
  onMounted?: (target: HTMLElement) => void
  /** Also when the target was not found, or something else scrolls there now. */
  onComplete?: () => void
  onUserCancel?: () => void
}

const running = new WeakMap<HTMLElement, () => void>()

/** Ends what still scrolls the container by itself. */
export const endTimelineScroll = (container: HTMLElement): void => running.get(container)?.()

const isPlaceholder = (element: HTMLElement) => element.dataset['virtualThreadMounted'] === 'false'

/**
 * Brings a comment or run into view and holds it there while the rows around it are rendered. It gives way to the reader, and to the next
 * scroll of its container. The returned function stops it without any callback.
 */
export function scrollToTimelineComment(options: TimelineScroll): () => void {
  const { container, findTarget, findRow, onMounted, onComplete, onUserCancel } = options
  endTimelineScroll(container)
  let [frame, mountFrames, alignFrames, settledFrames, lastOffset] = [0, 0, 0, 0, -1]

  const stop = () => {
    cancelAnimationFrame(frame)
    stopListening()
    if (running.get(container) === finish) running.delete(container)
  }
  const finish = () => {
    stop()
    onComplete?.()
  }
  const stopListening = listenForUserScroll(container, () => {
    stop()
    onUserCancel?.()
    onComplete?.()
  })
  running.set(container, finish)

  const middleFor = ({ offsetHeight }: HTMLElement) => Math.max(EDGE_PX, (container.clientHeight - offsetHeight) / 2)
  const align = (element: HTMLElement, place: number): number => {
    const distance = element.getBoundingClientRect().top - container.getBoundingClientRect().top
    const offset = Math.max(0, container.scrollTop + distance - place)
    container.scrollTop = offset
    return offset
  }
  const step = () => {
    const target = findTarget()
    if (!target || isPlaceholder(target)) {
      const row = target ?? findRow()
      if (row) align(row, middleFor(row))
      mountFrames += 1
      if (mountFrames < MOUNT_FRAMES) frame = requestAnimationFrame(step)
      else finish()
      return
    }
    const offset = align(target, (options.placeOf ?? middleFor)(target))
    if (alignFrames === 0) onMounted?.(target)
    alignFrames += 1
    settledFrames = Math.abs(offset - lastOffset) <= 1 ? settledFrames + 1 : 0
    lastOffset = offset
    if (settledFrames >= SETTLED_FRAMES || alignFrames >= ALIGN_FRAMES) finish()
    else frame = requestAnimationFrame(step)
  }
  if (options.immediately) step()
  else frame = requestAnimationFrame(step)
  return stop
}
