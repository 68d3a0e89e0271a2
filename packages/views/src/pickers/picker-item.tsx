import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { clipsContent } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { menuCaption } from '@quorvel/ui/lib/menu-styles.ts'
import { Check } from 'lucide-react'
import { useId, type ReactNode } from 'react'
import { EMPTY_ITEM_ATTR } from './picker-rows.ts'

export interface PickerItemProps {
  selected?: boolean
  disabled?: boolean
  onClick?: () => void
  /** Replaces the default hover background. */
  hoverClassName?: string
  tooltip?: ReactNode
  /** The row's full text, shown as a tooltip only while the row is truncated. */
  truncationTooltip?: ReactNode
  /** Marks the row that clears the value. */
  emptyValue?: boolean
  /** An icon or checkbox before the content. It replaces the check mark at the end. */
  mark?: ReactNode
  title?: string
  children?: ReactNode
}

const rowClass = cn(
  'flex min-h-8 w-full items-center gap-2 rounded-menu-item px-2 py-1 text-left text-label font-normal outline-none',
  'focus-visible:bg-accent focus-visible:inset-ring focus-visible:inset-ring-ring',
  'disabled:cursor-not-allowed disabled:opacity-50',
)

const isTruncated = (row: Element) => Array.from(row.querySelectorAll('.truncate')).some(clipsContent)

export function PickerItem({
  selected = false,
  disabled = false,
  onClick,
  hoverClassName = 'hover:bg-accent',
  tooltip,
  truncationTooltip,
  emptyValue = false,
  mark,
  title,
  children,
}: PickerItemProps) {
  const id = useId()
  const row = (
    <button
      id={id}
      type="button"
      role="option"
      aria-selected={selected}
      data-picker-item=""
      {...(emptyValue && { [EMPTY_ITEM_ATTR]: '' })}
      disabled={disabled}
      title={title}
      onClick={onClick}
      className={cn('group/filter-item', rowClass, !disabled && hoverClassName)}
    >
      {mark}
      <span className="flex min-w-0 flex-1 items-center gap-2">{children}</span>
      {/* Always rendered, so that selecting a row doesn't change the width left for its text. */}
      {!mark && <span className="size-3.5 flex-none">{selected && <Check size={14} />}</span>}
    </button>
  )
  if (tooltip) return <DeferredTooltip trigger={row} content={tooltip} />
  if (!truncationTooltip) return row
  return <DeferredTooltip trigger={row} content={truncationTooltip} shouldOpen={isTruncated} />
}

export function PickerSection({ label, children }: { label: string; children?: ReactNode }) {
  const id = useId()
  return (
    <div role="group" aria-labelledby={id}>
      <div id={id} className={menuCaption}>
        {label}
      </div>
      {children}
    </div>
  )
}

/** The message for a list without results. */
export function PickerEmpty() {
  const { t } = useT('issues')
  return (
    <div aria-live="polite" className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
      {t(($) => $.pickers.no_results)}
    </div>
  )
}
