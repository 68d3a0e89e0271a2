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
  /** How many rows have the value. */
  count?: number | undefined
}

export interface CollectionFilterSection<Dimension extends string> {
  dimension: Dimension
  icon: LucideIcon
  label: string
  options: readonly CollectionFilterOption[]
  /** Above the options, such as a search field. */
  header?: ReactNode
  /** In place of the options, if there are none. */
  empty?: ReactNode
}

/** The number of filters that hold a value. */
export const countActiveFilterDimensions = (filters: Readonly<Record<string, readonly string[]>>): number =>
  Object.values(filters).filter(({ length }) => length > 0).length

interface CollectionFilterMenuProps<Dimension extends string> {
  /** The chosen values. */
  filters: Readonly<Record<Dimension, readonly string[]>>
  onToggleFilter: (dimension: Dimension, value: string) => void
  sections: readonly CollectionFilterSection<Dimension>[]
}

/** The filters of a collection page, one submenu for each. */
export const CollectionFilterMenu = <Dimension extends string>({
  filters,
  onToggleFilter,
  sections,
}: CollectionFilterMenuProps<Dimension>) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<CollectionFilterButton count={countActiveFilterDimensions(filters)} />} />
    <DropdownMenuContent className="min-w-48">
      {sections.map(({ dimension, icon: Icon, label, options, header, empty }) => (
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
      ))}
    </DropdownMenuContent>
  </DropdownMenu>
)
