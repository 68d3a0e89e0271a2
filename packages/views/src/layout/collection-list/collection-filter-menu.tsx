import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { CountBadge, FILTER_ITEM_CLASS, HoverCheck, SubTriggerCount } from '@quorvel/ui/components/filter-menu-item.tsx'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { CollectionFilterButton } from './collection-header-buttons.tsx'

interface FilterOption {
  value: string
  label: ReactNode
  /** The text by which typing finds the option. Needed if the label begins with an avatar, which may be an emoji or initials. */
  name?: string | undefined
}

interface FixedValues {
  options: readonly FilterOption[]
  /** How to list an option that no row has: with the count 0 (the default), without a count, or not at all. */
  unused?: 'counted' | 'uncounted' | 'hidden'
}

interface FoundValues<Row> {
  /** Describes a value, given the first row that has it. The options are the rows' values, in order of appearance. */
  optionOf: (value: string, row: Row) => Omit<FilterOption, 'value'>
}

export type CollectionFilterSection<Row, Dimension extends string> = (FixedValues | FoundValues<Row>) & {
  dimension: Dimension
  icon: LucideIcon
  label: string
  /** The values by which the row can be found. Empty ones are ignored. */
  valuesOf: (row: Row) => readonly (string | null | undefined)[]
  /** The search field above the options. It focuses itself. */
  search?: ReactNode
  /** Content to show if there are no options. */
  empty?: ReactNode
}

/** Returns the number of filters that have at least one selected value. */
export const countActiveFilterDimensions = (filters: Readonly<Record<string, readonly string[]>>): number =>
  Object.values(filters).filter(({ length }) => length > 0).length

interface CollectionFilterMenuProps<Row, Dimension extends string> {
  /** The selected values of each filter. */
  filters: Readonly<Record<Dimension, readonly string[]>>
  onToggleFilter: (dimension: Dimension, value: string) => void
  /** The rows to count for each value: those in the current scope, before search and filters are applied. */
  rows: readonly Row[]
  sections: readonly CollectionFilterSection<Row, Dimension>[]
}

/** The filter menu of a collection page, with a submenu for each filter. */
export const CollectionFilterMenu = <Row, Dimension extends string>({
  filters,
  onToggleFilter,
  rows,
  sections,
}: CollectionFilterMenuProps<Row, Dimension>) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<CollectionFilterButton count={countActiveFilterDimensions(filters)} />} />
    <DropdownMenuContent className="min-w-48">
      {sections.map((section) => {
        const { dimension, icon: Icon, label, search } = section
        return (
          <DropdownMenuSub key={dimension} hasSearch={search !== undefined}>
            <DropdownMenuSubTrigger>
              <Icon />
              {label}
              <SubTriggerCount count={filters[dimension].length} />
            </DropdownMenuSubTrigger>
            <DropdownMenuSubContent className="min-w-52">
              {search}
              <FilterOptions
                rows={rows}
                section={section}
                selected={filters[dimension]}
                onToggle={(value) => onToggleFilter(dimension, value)}
              />
            </DropdownMenuSubContent>
          </DropdownMenuSub>
        )
      })}
    </DropdownMenuContent>
  </DropdownMenu>
)

interface FilterOptionsProps<Row> {
  rows: readonly Row[]
  section: CollectionFilterSection<Row, string>
  selected: readonly string[]
  onToggle: (value: string) => void
}

/** A component of its own, so that rows are counted only while the submenu is open. */
function FilterOptions<Row>({ rows, section, selected, onToggle }: FilterOptionsProps<Row>) {
  const found = new Map<string, { row: Row; count: number }>()
  for (const row of rows)
    for (const value of section.valuesOf(row)) {
      const known = value && found.get(value)
      if (known) known.count += 1
      else if (value) found.set(value, { row, count: 1 })
    }
  const { options, unused = 'counted' } =
    'options' in section
      ? section
      : { options: Array.from(found, ([value, { row }]) => ({ value, ...section.optionOf(value, row) })) }
  const shown = unused === 'hidden' ? options.filter(({ value }) => found.has(value)) : options
  if (shown.length === 0) return section.empty
  return shown.map(({ value, label, name }) => {
    const count = found.get(value)?.count ?? (unused === 'counted' ? 0 : undefined)
    const checked = selected.includes(value)
    return (
      <DropdownMenuCheckboxItem
        key={value}
        label={name}
        checked={checked}
        className={FILTER_ITEM_CLASS}
        onCheckedChange={() => onToggle(value)}
      >
        <HoverCheck checked={checked} />
        {label}
        {count !== undefined && <CountBadge count={count} />}
      </DropdownMenuCheckboxItem>
    )
  })
}
