import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Separator } from '@quorvel/ui/components/separator.tsx'
import { X } from 'lucide-react'
import { useState, type ReactNode } from 'react'

export interface CollectionBatchBarProps {
  /** The number of selected rows. The bar is visible while it is above 0. */
  count: number
  onClear: () => void
  /** Positioned over the page, over the window, or in the document flow. */
  placement?: 'absolute' | 'fixed' | 'inline'
  /** Replaces the count. */
  label?: ReactNode
  /** Actions for the selected rows. */
  children: ReactNode
}

export function CollectionBatchBar({
  count,
  onClear,
  placement = 'absolute',
  label,
  children,
}: CollectionBatchBarProps) {
  const { t } = useT('layout')
  const isShown = count > 0
  // Keeps the last count and label, so that the text doesn't change during the exit animation.
  const [last, setLast] = useState({ count, label })
  if (isShown && (last.count !== count || last.label !== label)) setLast({ count, label })
  const [isMounted, setMounted] = useState(isShown)
  const [arrives, setArrives] = useState(!isShown)
  if (isShown && !isMounted) setMounted(true)
  if (!isMounted) return null

  const selected = t(($) => $.collection.selected, { count: last.count })
  return (
    <div
      className={cn(
        'z-20 flex justify-center',
        placement === 'inline' ? 'mb-2 w-fit max-w-full' : 'pointer-events-none inset-x-0 max-md:bottom-20',
        placement === 'absolute' && 'absolute bottom-6',
        // Stays clear of the bar at the bottom of the window, and of the side peek.
        placement === 'fixed' && 'fixed bottom-12 in-data-peek-open:right-(--issue-peek-width)',
      )}
    >
      <div
        role="toolbar"
        aria-label={selected}
        data-slot="collection-batch-bar"
        inert={!isShown}
        className={cn(
          'pointer-events-auto flex h-10 max-w-full items-center gap-0.5 rounded-menu border border-surface-border bg-popover',
          'overflow-x-auto px-1.5 text-label whitespace-nowrap text-popover-foreground shadow-menu [scrollbar-width:none]',
          isShown
            ? arrives && 'animate-in fade-in slide-in-from-bottom-2 duration-(--duration-fast) ease-out'
            : 'animate-out fade-out slide-out-to-bottom-2 fill-mode-forwards duration-(--duration-micro) ease-out',
          'motion-reduce:duration-0',
        )}
        onAnimationEnd={({ target, currentTarget }) => {
          if (isShown || target !== currentTarget) return
          setMounted(false)
          setArrives(true)
        }}
      >
        <span className="pl-2 tabular-nums">{last.label ?? selected}</span>
        <TooltipHint label={t(($) => $.collection.clear_selection)}>
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label={t(($) => $.collection.clear_selection)}
            className="ml-1"
            onClick={onClear}
          >
            <X size={14} />
          </Button>
        </TooltipHint>
        <Separator orientation="vertical" className="mx-1.5 my-3" />
        {children}
      </div>
    </div>
  )
}
