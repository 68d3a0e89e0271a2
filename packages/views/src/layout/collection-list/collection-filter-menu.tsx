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

export interface CollectionFilterOption {
  value: string
  label: ReactNode
  /** The number of rows with this value. */
  count?: number | undefined
}

export interface CollectionFilterSection<Dimension extends string> {
  dimension: Dimension
  icon: LucideIcon
  label: string
  options: readonly CollectionFilterOption[]
  /** Content above the options, such as a search field. */
  header?: ReactNode
  /** Content to show if there are no options. */
  empty?: ReactNode
}

/** Returns the number of filters that have at least one selected value. */
export const countActiveFilterDimensions = (filters: Readonly<Record<string, readonly string[]>>): number =>
  Object.values(filters).filter(({ length }) => length > 0).length

interface CollectionFilterMenuProps<Dimension extends string> {
  /** The selected values of each filter. */
  filters: Readonly<Record<Dimension, readonly string[]>>
  onToggleFilter: (dimension: Dimension, value: string) => void
  /** Called only while the menu is open, because counting rows for each value takes time. */
  sections: () => readonly CollectionFilterSection<Dimension>[]
}

/** The filter menu of a collection page, with a submenu for each filter. */
export const CollectionFilterMenu = <Dimension extends string>(props: CollectionFilterMenuProps<Dimension>) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<CollectionFilterButton count={countActiveFilterDimensions(props.filters)} />} />
    <DropdownMenuContent className="min-w-48">
      <FilterSections {...props} />
    </DropdownMenuContent>
  </DropdownMenu>
)

const FilterSections = <Dimension extends string>({
  filters,
  onToggleFilter,
  sections,
}: CollectionFilterMenuProps<Dimension>) =>
  sections().map(({ dimension, icon: Icon, label, options, header, empty }) => (
    <DropdownMenuSub key={dimension}>
      <DropdownMenuSubTrigger>
        <Icon />
        {label}
        <SubTriggerCount count={filters[dimension].length} />
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="min-w-52">
        {header}
        {options.length === 0 && empty}
        {options.map((option) => {
          const checked = filters[dimension].includes(option.value)
          return (
            <DropdownMenuCheckboxItem
              key={option.value}
              checked={checked}
              className={FILTER_ITEM_CLASS}
              onCheckedChange={() => onToggleFilter(dimension, option.value)}
            >
              <HoverCheck checked={checked} />
              {option.label}
              {option.count !== undefined && <CountBadge count={option.count} />}
            </DropdownMenuCheckboxItem>
          )
        })}
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  ))
