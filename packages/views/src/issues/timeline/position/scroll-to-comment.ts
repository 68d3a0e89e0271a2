import { listenForUserScroll } from './user-scroll.ts'

/** The limits, in frames, for the target to mount, and then to stop moving while the rows around it render. */
const MOUNT_FRAMES = 60
const ALIGN_FRAMES = 30
/** How many frames the target must stay in place. Rows render one per frame, and each can move it. */
const SETTLED_FRAMES = 10
/** The limit, in frames, while a picture in view is loading. The target can move once the picture has its full height. */
const PICTURE_FRAMES = 300
/** The minimum distance between the target and the edge of the viewport. */
export const EDGE_PX = 16

interface TimelineScroll {
  container: HTMLElement
  /** Called in each frame, because the target may not have mounted yet. */
  findTarget: () => HTMLElement | null
  /** The row that mounts the target once it is near the viewport. */
  findRow: () => HTMLElement | null
  /** The distance between the tops of container and target. Centres the target by default. */
  placeOf?: (target: HTMLElement) => number
  /** Starts synchronously, for a page that opens at the target. */
  immediately?: boolean
  onMounted?: (target: HTMLElement) => void
  /** Also called when the target was not found, or another scroll took over. */
  onComplete?: () => void
  onUserCancel?: () => void
}

const running = new WeakMap<HTMLElement, () => void>()

/** Stops the programmatic scroll that runs in a container. */
export const endTimelineScroll = (container: HTMLElement): void => running.get(container)?.()

function isShowingPendingPicture(container: HTMLElement): boolean {
  const { top, bottom } = container.getBoundingClientRect()
  return [...container.querySelectorAll('[data-pending]')].some((picture) => {
    const place = picture.getBoundingClientRect()
    return place.bottom > top && place.top < bottom
  })
}

const isPlaceholder = (element: HTMLElement) => element.dataset['virtualThreadMounted'] === 'false'

/**
 * Scrolls to a comment, run or app request, and keeps it in place while the rows around it render. Stops when the reader scrolls, or
 * when another programmatic scroll starts in the container. The returned function stops it without calling back.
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
    const isSettled = settledFrames >= SETTLED_FRAMES || alignFrames >= ALIGN_FRAMES
    if (isSettled && (alignFrames >= PICTURE_FRAMES || !isShowingPendingPicture(container))) finish()
    else frame = requestAnimationFrame(step)
  }
  if (options.immediately) step()
  else frame = requestAnimationFrame(step)
  return stop
}
