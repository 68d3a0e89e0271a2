import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { clampListColumnWidth, clampSidebarWidth, useSidebarResize } from '@quorvel/ui/components/sidebar.tsx'
import { followPointer } from '@quorvel/ui/drag/follow-pointer.ts'
import { useEffect, useRef, type PointerEvent, type RefObject } from 'react'

const DRAG_THRESHOLD_PX = 4

/** Columns of the same kind share one width. */
export type ColumnWidth = 'nav' | 'list'

interface PanelResizeHandleProps {
  /** The resized column. */
  panelRef: RefObject<HTMLElement | null>
  onToggle: () => void
  width?: ColumnWidth
}

/** The edge of a left column. Drag it to resize the column, click it to collapse the column. */
export function PanelResizeHandle({ panelRef, onToggle, width = 'nav' }: PanelResizeHandleProps) {
  const { t } = useT('ui')
  const { commitWidth, commitListWidth } = useSidebarResize()
  const [variable, clamp, commit] =
    width === 'nav'
      ? (['--sidebar-width', clampSidebarWidth, commitWidth] as const)
      : (['--list-column-width', clampListColumnWidth, commitListWidth] as const)

  const finish = useRef<((isCommitted: boolean) => void) | null>(null)
  const hasDragged = useRef(false)
  useEffect(() => () => finish.current?.(false), [])

  const start = (event: PointerEvent<HTMLButtonElement>) => {
    const [panel, edge] = [panelRef.current, event.currentTarget]
    if (!event.isPrimary || event.button !== 0 || !panel) return
    event.preventDefault()
    finish.current?.(false)

    const { pointerId, clientX: startX } = event
    const startWidth = clamp(panel.getBoundingClientRect().width)
    let preview = startWidth
    const stops = new AbortController()

    hasDragged.current = false
    document.documentElement.dataset['sidebarResizing'] = 'true'
    finish.current = (isCommitted) => {
      finish.current = null
      stops.abort()
      delete document.documentElement.dataset['sidebarResizing']
      if (isCommitted && hasDragged.current) commit(preview)
      // Remove the width that was set while dragging, so that the shared width applies again.
      panel.style.removeProperty(variable)
      if (edge.hasPointerCapture(pointerId)) edge.releasePointerCapture(pointerId)
    }
    followPointer(event.nativeEvent, stops.signal, {
      move({ clientX }) {
        const offset = clientX - startX
        if (!hasDragged.current && Math.abs(offset) < DRAG_THRESHOLD_PX) return
        hasDragged.current = true
        const next = clamp(startWidth + offset)
        if (next === preview) return
        preview = next
        // Set directly on the element, so that nothing rerenders while dragging.
        panel.style.setProperty(variable, `${next}px`)
      },
      drop: () => finish.current?.(true),
      cancel: () => finish.current?.(false),
    })
    edge.setPointerCapture(pointerId)
  }

  const label = t(($) => $.toggle_sidebar)
  return (
    <TooltipHint label={label} side="right">
      <button
        type="button"
        data-slot="space-panel-resize"
        aria-label={label}
        // Not reachable with the Tab key, because a toolbar button and a shortcut do the same.
        tabIndex={-1}
        className="group/edge absolute inset-y-0 -left-1 z-10 flex w-2 cursor-col-resize touch-none justify-center"
        onPointerDown={start}
        onClick={() => {
          if (!hasDragged.current) onToggle()
          hasDragged.current = false
        }}
      >
        <span className="w-px transition-colors group-hover/edge:bg-input in-data-[sidebar-resizing=true]:bg-input" />
      </button>
    </TooltipHint>
  )
}
