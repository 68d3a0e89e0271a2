/*
 * Puts a table into a frame with a toolbar, resize handles, shadows at the edges that hide
 * content, and an optional footer. The column widths drive the layout: the hook supplies them, the
 * `colgroup` and the table's style apply them, and the handle positions are measured with them in
 * mind. Handles send their changes back through `preview` and `commit`, and the reset button
 * commits `undefined`. The toolbar and the footer can both open the enlarged dialog, which works
 * on the same model.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { useRestingHover } from '@quorvel/ui/hooks/use-resting-hover.ts'
import { Maximize2, RotateCcw } from 'lucide-react'
import { useCallback, useRef, useState, type ReactNode } from 'react'
import { useHorizontalOverflow } from '../use-horizontal-overflow.ts'
import { ResizeHandle } from './resize-handle.tsx'
import { RichTableDialog } from './rich-table-dialog.tsx'
import type { RichTableModel } from './rich-table-model.ts'
import { useColumnWidths, useHandleEdges } from './use-column-widths.ts'

interface RichTableFrameProps {
  /**
   * Its `headerText` also names the resize handles, by column position.
   */
  model: RichTableModel
  /** Called only when the user copies the table. */
  getMarkdown: () => string
  /**
   * Pass a stable function. When it changes, React calls the old one with null and the new one
   * with the same table.
   */
  tableRef?: ((table: HTMLTableElement | null) => void) | undefined
  /** Content below the table, inside its border. */
  footer?: ((expand: () => void) => ReactNode) | undefined
  children?: ReactNode
}

/** Marks elements that don't belong to the text, so that the editor ignores their events. */
const chrome = { contentEditable: false, suppressContentEditableWarning: true, 'data-rich-table-chrome': '' }

/** The frame of every table, for reading and in the editor. It adds resizable columns and a toolbar. */
export function RichTableFrame({ model, getMarkdown, tableRef, footer, children }: RichTableFrameProps) {
  const { t } = useT('editor')
  // The handles are placed relative to this element and scroll with its content. The shadows lie
  // outside it, so that they stay at the edges.
  const wrapper = useRef<HTMLDivElement>(null)
  const table = useRef<HTMLTableElement | null>(null)
  // Memoized because React detaches and attaches a ref callback again whenever its identity
  // changes, which would otherwise happen at each render.
  const attach = useCallback(
    (element: HTMLTableElement | null) => {
      // Set before the caller is told, so that the frame's own ref is already current when
      // `tableRef` runs.
      table.current = element
      tableRef?.(element)
    },
    [tableRef],
  )
  // `widths` can be present without `isResized`. They then shape the table, but there is no reset
  // button, and the handles get no widths and measure the header instead. Widths of 120, 200 and
  // 80 make a fixed table of 400 pixels.
  const { widths, isResized, preview, commit } = useColumnWidths(model, wrapper, table)
  // Takes `widths` because a changed column moves the handles to its right as well. One handle is
  // drawn per entry in `lefts`, so without edges there are none.
  const edges = useHandleEdges(wrapper, table, widths, model)
  const overflow = useHorizontalOverflow(wrapper)
  const { copied, copy } = useCopyFeedback()
  // The dialog is mounted only while this is true. Its filter is therefore empty each time it
  // opens, and tables that nobody expands don't pay for describing columns.
  const [isExpanded, setExpanded] = useState(false)
  // Matters only on devices that can hover; elsewhere the toolbar stays visible. Keyboard focus
  // inside the frame shows it too, regardless of this state.
  const [isHovered, setHovered] = useState(false)
  const hoverHandlers = useRestingHover(
    () => setHovered(true),
    () => setHovered(false),
  )

  return (
    <>
      <div
        data-resized={isResized ? '' : undefined}
        className="group/table relative w-fit max-w-full"
        {...hoverHandlers}
      >
        <div
          {...chrome}
          className="pointer-events-none absolute bottom-full left-0 z-2 flex w-max min-w-full justify-end pb-1 select-none"
        >
          <div
            className={cn(
              'pointer-events-auto flex gap-0.5 rounded-button-sm border border-surface-border bg-surface p-0.5 transition-opacity duration-150 group-focus-within/table:pointer-events-auto group-focus-within/table:opacity-100',
              !isHovered && '[@media(hover:hover)]:pointer-events-none [@media(hover:hover)]:opacity-0',
            )}
          >
            {isResized && (
              <Button variant="ghost" size="xs" onClick={() => commit(undefined)}>
                <RotateCcw size={14} />
                {t(($) => $.table.reset_widths)}
              </Button>
            )}
            <IconButton size="icon-xs" label={t(($) => $.table.expand)} onClick={() => setExpanded(true)}>
              <Maximize2 size={14} />
            </IconButton>
            <TooltipHint label={copied ? t(($) => $.table.copied) : t(($) => $.table.copy_markdown)}>
              <Button
                variant="ghost"
                size="icon-xs"
                aria-label={t(($) => $.table.copy_markdown)}
                onClick={() => void copy(getMarkdown())}
              >
                <CopyCheckIcon copied={copied} />
              </Button>
            </TooltipHint>
          </div>
        </div>
        <div ref={wrapper} className="tableWrapper relative">
          <table
            ref={attach}
            data-column-widths={widths ? '' : undefined}
            style={
              widths && { width: widths.reduce((sum, width) => sum + width, 0), minWidth: 0, tableLayout: 'fixed' }
            }
          >
            {/* Always rendered, so that it stays in front of the rows, which the editor inserts itself. */}
            <colgroup>
              {widths?.map((width, column) => (
                <col key={column} style={{ width }} />
              ))}
            </colgroup>
            {children}
          </table>
          {edges.lefts.map((_, column) => (
            <ResizeHandle
              key={column}
              column={column}
              name={model.headerText[column] ?? ''}
              edges={edges}
              table={table}
              widths={isResized ? widths : undefined}
              onPreview={preview}
              onCommit={commit}
            />
          ))}
        </div>
        {(['start', 'end'] as const).map((side) => (
          <div
            key={side}
            aria-hidden
            data-overflow-shadow={overflow[side] ? side : undefined}
            className={cn(
              'pointer-events-none absolute inset-y-px w-4 from-foreground/10 to-transparent transition-opacity duration-150',
              side === 'start' ? 'left-px rounded-l-lg bg-linear-to-r' : 'right-px rounded-r-lg bg-linear-to-l',
              !overflow[side] && 'opacity-0',
            )}
          />
        ))}
        {footer?.(() => setExpanded(true))}
      </div>
      {/* Outside the frame, because React also reports the dialog's pointer events to the elements around it. */}
      {isExpanded && <RichTableDialog model={model} open onOpenChange={setExpanded} getMarkdown={getMarkdown} />}
    </>
  )
}
