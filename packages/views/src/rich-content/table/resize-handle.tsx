/*
 * Changes the width of one table column by dragging, double-clicking or pressing an arrow key. A
 * drag reports each intermediate result through `onPreview` and commits the last one when it ends,
 * while the other two ways commit at once. Both callbacks receive the widths of all columns, not
 * only the changed one. The handle itself stores just the width being dragged; the widths that
 * apply belong to the parent and come back as props.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { dragSideways } from '@quorvel/ui/drag/drag-sideways.ts'
import { useState, type KeyboardEvent, type PointerEvent, type RefObject } from 'react'
import { clampWidth, HANDLE_WIDTH, headerWidths, measureColumns, type HandleEdges } from './column-widths.ts'

/** The maximum width that a double-click can set. */
const MAX_AUTO_FIT_WIDTH = 600
const KEYBOARD_STEP = 8
const KEYBOARD_STEP_LARGE = 32

interface ResizeHandleProps {
  column: number
  name: string
  edges: HandleEdges
  table: RefObject<HTMLTableElement | null>
  /** The widths that the user has set. */
  widths: readonly number[] | undefined
  onPreview: (widths: readonly number[]) => void
  onCommit: (widths: readonly number[]) => void
}

/** A handle over the right border of a column header. */
export function ResizeHandle({ column, name, edges, table, widths, onPreview, onCommit }: ResizeHandleProps) {
  const { t } = useT('editor')
  /** The current width while dragging. */
  const [dragged, setDragged] = useState<number>()
  // Without widths set by the user, the header cells are measured. The first change therefore also
  // fixes the other columns at about their present size, within the limits of `clampWidth`.
  const currentWidths = () => widths ?? headerWidths(table.current!)
  const isLast = column === edges.lefts.length - 1

  const startDrag = (press: PointerEvent<HTMLElement>) => {
    if (press.button !== 0) return
    // Covers the whole window during the drag, so that the resize cursor stays when the pointer
    // leaves the narrow handle and nothing below reacts to it.
    const cover = document.createElement('div')
    cover.style.cssText = 'position:fixed;inset:0;z-index:100;cursor:col-resize;user-select:none'
    let base: readonly number[] = []
    let latest: readonly number[] | undefined
    dragSideways(press, {
      onStart: () => {
        base = currentWidths()
        document.body.append(cover)
      },
      onMove: (distance) => {
        // The distance is added to the widths from the start of the drag, not to the last preview.
        // With a base of 200, a distance of 30 gives 230, and -190 gives 48, the minimum.
        const width = clampWidth(base[column]! + distance)
        latest = base.with(column, width)
        setDragged(width)
        onPreview(latest)
      },
      onEnd: () => {
        cover.remove()
        setDragged(undefined)
        // Without a move there is no `latest`, so nothing is committed.
        if (latest) onCommit(latest)
      },
    })
  }

  const fitContent = () => {
    // No available width is passed, so `measureColumns` doesn't leave `max` empty. A column with
    // content 900 pixels wide gets 600.
    const width = measureColumns(table.current!).max[column] ?? 0
    if (width > 0) onCommit(currentWidths().with(column, clampWidth(width, MAX_AUTO_FIT_WIDTH)))
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    // Other keys, such as Tab, keep their usual effect.
    if (!direction) return
    event.preventDefault()
    event.stopPropagation()
    const step = direction * (event.shiftKey ? KEYBOARD_STEP_LARGE : KEYBOARD_STEP)
    const current = currentWidths()
    onCommit(current.with(column, clampWidth(current[column]! + step)))
  }

  return (
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label={t(($) => $.table.resize_column, { name })}
      aria-valuenow={dragged ?? widths?.[column] ?? 0}
      // A separator that can be moved must be focusable.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      contentEditable={false}
      data-rich-table-chrome=""
      data-column={column}
      data-edge={isLast ? 'end' : undefined}
      data-resizing={dragged === undefined ? undefined : ''}
      onPointerDown={startDrag}
      onDoubleClick={fitContent}
      onKeyDown={onKeyDown}
      className="group/handle absolute z-1 cursor-col-resize touch-none outline-none select-none"
      style={{
        left: edges.lefts[column],
        top: edges.top,
        width: HANDLE_WIDTH,
        height: dragged === undefined ? edges.headerHeight : (table.current?.offsetHeight ?? edges.headerHeight),
      }}
    >
      <span className="absolute inset-y-0 left-1/2 w-0.5 -translate-x-1/2 bg-transparent group-hover/handle:bg-foreground/25 group-focus-visible/handle:bg-ring group-data-resizing/handle:bg-ring group-data-[edge=end]/handle:left-auto group-data-[edge=end]/handle:right-0 group-data-[edge=end]/handle:translate-x-0" />
      {dragged !== undefined && (
        <span
          data-width-badge
          className="absolute top-1 right-3 rounded-xs bg-primary px-1 text-micro whitespace-nowrap text-primary-foreground tabular-nums"
        >
          {dragged}px
        </span>
      )}
    </div>
  )
}
