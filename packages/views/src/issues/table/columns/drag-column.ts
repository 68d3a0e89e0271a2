import { followPointer } from '@quorvel/ui/drag/follow-pointer.ts'
import { awaitDrag, keepPress, swallowClick } from '@quorvel/ui/drag/press.ts'
import type { PointerEvent } from 'react'

/** Marks the part of a header that follows the pointer. */
export const DRAGGED_HEADER = 'data-column-content'

/**
 * Starts dragging a column's header by its handle. The title and the table's own columns can't be moved, so only
 * headers that are marked as movable are possible targets.
 */
export function dragColumn(press: PointerEvent<HTMLElement>, onDrop: (targetKey: string) => void): void {
  const header = press.currentTarget.closest<HTMLElement>('th')
  const content = header?.querySelector<HTMLElement>(`[${DRAGGED_HEADER}]`)
  if (press.button !== 0 || !header || !content) return
  keepPress()
  awaitDrag(press.nativeEvent, () => {
    swallowClick()
    const headers = [...header.parentElement!.querySelectorAll<HTMLElement>(`th:has([${DRAGGED_HEADER}])`)]
    const drag = new AbortController()
    const { signal } = drag
    let target = header
    const mark = (next: HTMLElement) => {
      delete target.dataset['drop']
      target = next
      if (target !== header)
        target.dataset['drop'] = headers.indexOf(target) > headers.indexOf(header) ? 'after' : 'before'
    }
    header.dataset['dragged'] = ''
    const end = (isDropped: boolean) => {
      if (signal.aborted) return
      drag.abort()
      const { columnId } = target.dataset
      const isMoved = target !== header
      mark(header)
      delete header.dataset['dragged']
      content.style.translate = ''
      if (isDropped && isMoved && columnId) onDrop(columnId)
    }
    followPointer(press.nativeEvent, signal, {
      move({ clientX }) {
        content.style.translate = `${clientX - press.clientX}px 0`
        // Before the first or after the last header, use the nearest one. A fast pointer may never have been over it.
        mark(headers.find((each) => clientX < each.getBoundingClientRect().right) ?? headers.at(-1)!)
      },
      drop: () => end(true),
      cancel: () => end(false),
    })
  })
}
