/*
 * Shows active filters as text in two places: at the end of a filter's menu item, and in the
 * tooltip of the menu's button. Both render chips that are computed elsewhere, and both use the
 * same dot for a modified filter. The menu item is told about the change by a boolean, while the
 * tooltip looks up each chip's key in a set.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ListFilter } from 'lucide-react'
import { type FilterChip } from '../chips/chip-span.tsx'
import { FilterOperator } from '../chips/filter-operator.tsx'

/** Marks a filter that differs from the saved view. */
const ModifiedDot = () => (
  <span aria-hidden data-slot="modified-dot" className="size-1.5 flex-none rounded-full bg-current" />
)

interface FilterTriggerValueProps {
  /**
   * Without a chip nothing is rendered, not even the dot of a modified filter.
   */
  chip?: FilterChip | undefined
  modified?: boolean
}

/** The current value of a filter, shown at the end of its menu item. */
export const FilterTriggerValue = ({ chip, modified = false }: FilterTriggerValueProps) =>
  chip && (
    <span className="ml-auto flex min-w-0 items-center gap-1.5 pl-3 text-caption text-foreground [&+svg]:ml-0">
      <FilterOperator negated={chip.negated} />
      <span className="max-w-28 truncate">{chip.value}</span>
      {modified && <ModifiedDot />}
    </span>
  )

interface FilterSummaryProps {
  title: string
  chips: readonly FilterChip[]
  /**
   * Holds chip keys. Without the set no chip gets a dot, and the closing line is left out.
   */
  modifiedKeys?: ReadonlySet<string> | undefined
}

/** Lists all active filters in the tooltip of the menu's button. */
export function FilterSummary({ title, chips, modifiedKeys }: FilterSummaryProps) {
  const { t } = useT('issues')
  // Counts only modified filters that have a chip: with the keys priority and label but a chip for
  // priority alone, the count is 1.
  const modified = chips.filter(({ key }) => modifiedKeys?.has(key))
  return (
    <span className="flex flex-col gap-1 py-0.5 [&_svg]:size-3.5">
      <span className="flex items-center gap-1.5 font-medium">
        <ListFilter aria-hidden />
        {title}
      </span>
      {chips.map(({ key, icon, label, negated, value }) => (
        <span key={key} className="flex items-center gap-1.5">
          {icon}
          {label} {negated ? t(($) => $.filters.operator_is_not) : t(($) => $.filters.operator_is)}{' '}
          <span className="max-w-48 truncate">{value}</span>
          {modifiedKeys?.has(key) && <ModifiedDot />}
        </span>
      ))}
      {modified.length > 0 && (
        <span className="flex items-center gap-1.5">
          <ModifiedDot />
          {t(($) => $.filters.unsaved_changes, { count: modified.length })}
        </span>
      )}
    </span>
  )
}
