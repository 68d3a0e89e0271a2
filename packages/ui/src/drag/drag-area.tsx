import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useRef, useState, type ReactNode } from 'react'
import { createPortal, flushSync } from 'react-dom'
import { startDrag, type DragHandlers } from './drag.ts'
import { useItemPress } from './use-item-press.ts'

export interface DragAreaProps extends DragHandlers {
  /**
   * Renders the element that follows the pointer. Called once for each drag, because a virtual list may unmount the
   * dragged element itself.
   */
  overlay: (id: string) => ReactNode
  /**
   * Animates the copy that follows the pointer into the item's final position. Return null to remove the copy
   * immediately.
   */
  dropAnimation: (copy: HTMLElement, slot: HTMLElement) => Animation | null
  children: ReactNode
}

/** Makes descendants draggable that are marked with `dragItem`. */
export function DragArea({ children, ...props }: DragAreaProps) {
  const copy = useRef<HTMLDivElement>(null)
  const [shown, setShown] = useState<{ drag: number; content: ReactNode } | null>(null)
  const latest = useLatest(props)
  const landing = useRef<Animation>(null)

  const showCopy = (id: string) => {
    landing.current?.finish()
    landing.current = null
    flushSync(() => setShown((last) => ({ drag: (last?.drag ?? 0) + 1, content: latest.current.overlay(id) })))
    return copy.current!
  }
  const land = (copied: HTMLElement, slot: HTMLElement | null) => {
    const glide = slot && latest.current.dropAnimation(copied, slot)
    landing.current = glide
    // Only removes the copy of this drag, because another one may have started during the animation.
    const remove = () => {
      if (landing.current === glide) setShown(null)
    }
    if (glide) glide.finished.then(remove, remove)
    else remove()
  }
  const press = useItemPress((item, pressed, moved, area) =>
    startDrag(item, pressed, moved, { area, handlers: () => latest.current, showCopy, land }),
  )

  return (
    <div className="contents" onPointerDown={press}>
      {children}
      {shown &&
        createPortal(
          <div
            key={shown.drag}
            ref={copy}
            className="pointer-events-none fixed top-0 left-0 z-50 w-max cursor-grabbing"
          >
            {shown.content}
          </div>,
          document.body,
        )}
    </div>
  )
}
