/*
 * Draws one active filter as a small pill that ends in a remove button. It keeps no state: the
 * hooks that build the `FilterChip` objects supply the translated texts, the icons and the
 * callback, and the pill only lays them out. The operator is visible only if the filter is
 * negated.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { FilterOperator } from './filter-operator.tsx'

/** A description of one active filter. */
export interface FilterChip {
  /** Also identifies the filter's section in the menu. */
  key: string
  icon: ReactNode
  label: string
  value: string
  /**
   * May be `false`, so that builders can write `length > 0 && ...`. The wrapper around the icons
   * is then left out too.
   */
  valueIcons?: ReactNode
  negated: boolean
  onRemove: () => void
}

interface ChipSpanProps {
  chip: FilterChip
  className?: string
  /** Leaves out the label and may shrink, for narrow columns. */
  compact?: boolean
}

export function ChipSpan({ chip, className, compact = false }: ChipSpanProps) {
  const { t } = useT('issues')
  const { icon, label, value, valueIcons, negated, onRemove } = chip
  // The button shows only an icon, so the label in its name is what tells the buttons of several
  // chips apart.
  const removeLabel = t(($) => $.filters.chip_remove, { name: label })
  // The positive operator is needed only for the tooltip: a compact chip can show "Done" with the
  // title "Status is Done".
  const operator = negated ? t(($) => $.filters.operator_is_not) : t(($) => $.filters.operator_is)
  return (
    <span
      data-slot="filter-chip"
      title={compact ? `${label} ${operator} ${value}` : undefined}
      className={cn(
        'inline-flex h-6 max-w-72 items-center gap-1.5 rounded-button-sm bg-muted pr-0.5 pl-2 text-caption text-foreground',
        'animate-in duration-150 fade-in-0 zoom-in-95 motion-reduce:animate-none',
        // The minimum width leaves space for the icons and the button.
        compact ? (negated ? 'min-w-32' : 'min-w-20') : 'flex-none',
        className,
      )}
    >
      <span aria-hidden className="flex flex-none text-muted-foreground [&>svg]:size-3.5">
        {icon}
      </span>
      {!compact && <span className="flex-none text-muted-foreground">{label}</span>}
      {negated && <FilterOperator negated />}
      {valueIcons && <span className="flex flex-none items-center">{valueIcons}</span>}
      <span className="min-w-0 truncate">{value}</span>
      <button
        type="button"
        aria-label={removeLabel}
        title={removeLabel}
        onClick={onRemove}
        className="flex size-5 flex-none items-center justify-center rounded-sm text-muted-foreground hover:bg-accent hover:text-foreground"
      >
        <X size={12} aria-hidden />
      </button>
    </span>
  )
}
