import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { clipsContent } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { ChevronRight } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'

const rowClass =
  'flex min-h-6.5 w-full min-w-0 items-center gap-1.5 text-left text-label font-normal text-muted-foreground'

export const detailBlock =
  'mb-1.5 ml-5 max-h-60 overflow-y-auto rounded-sm bg-surface-sunken px-2.5 py-2 font-code text-caption whitespace-pre-wrap text-muted-foreground'

const isTruncated = (row: Element) => [...row.querySelectorAll('.truncate')].some(clipsContent)

interface FoldRowProps {
  /** The content of the row, which has a single line. */
  children: ReactNode
  /** Shown on hover while the line is truncated. */
  tooltip?: string
  /** Renders the details below the row when it is expanded. Without it, the row can't be expanded. */
  details?: (() => ReactNode) | undefined
}

/** A row for one step of an agent's work. It can be expanded to show the details. */
export function FoldRow({ children, tooltip, details }: FoldRowProps) {
  const [isOpen, setOpen] = useState(false)
  const id = useId()
  const content = (
    <>
      <ChevronRight
        size={14}
        aria-hidden
        className={cn(
          'flex-none text-faint-foreground motion-safe:transition-transform',
          !details && 'invisible',
          isOpen && 'rotate-90',
        )}
      />
      {children}
    </>
  )
  const line = details ? (
    <button
      type="button"
      aria-expanded={isOpen}
      aria-controls={isOpen ? id : undefined}
      onClick={() => setOpen(!isOpen)}
      className={cn(rowClass, 'rounded-sm hover:text-foreground')}
    >
      {content}
    </button>
  ) : (
    <div className={rowClass}>{content}</div>
  )
  return (
    // `content-visibility` skips the rendering of rows outside of the visible area, because a long run has a thousand
    // of them.
    <div className="[contain-intrinsic-height:auto_1.625rem] [content-visibility:auto]">
      {tooltip ? <DeferredTooltip trigger={line} content={tooltip} shouldOpen={isTruncated} /> : line}
      {isOpen && <div id={id}>{details?.()}</div>}
    </div>
  )
}
