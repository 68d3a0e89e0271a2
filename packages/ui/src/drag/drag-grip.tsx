import { cn } from '@quorvel/core/lib/cn.ts'
import { GripVertical } from 'lucide-react'
import { DeferredTooltip } from '../components/deferred-tooltip.tsx'
import { dragHandle } from './marks.ts'

interface DragGripProps {
  label: string
  /** Set it while the new order is being saved. The button keeps the focus, to move the item further by keyboard. */
  isBusy?: boolean
  className?: string
}

/** The button by which an item is dragged, or moved with the arrow keys. */
export const DragGrip = ({ label, isBusy, className }: DragGripProps) => (
  <DeferredTooltip
    content={label}
    trigger={
      <button
        type="button"
        {...dragHandle}
        aria-label={label}
        // `disabled` would remove the focus.
        aria-disabled={isBusy}
        className={cn(
          'grid size-6 flex-none cursor-grab place-items-center rounded-sm text-faint-foreground hover:text-foreground',
          className,
        )}
      >
        <GripVertical size={14} aria-hidden />
      </button>
    }
  />
)
