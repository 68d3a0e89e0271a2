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

export interface FilterOption {
  value: string
  label: ReactNode
  /** How many rows have the value. */
  count: number
}

interface CollectionFilterMenuProps {
  /** The number of active filters. */
  count: number
  /** `FilterSubmenu`s. In a component of their own, they are only computed while the menu is open. */
  children: ReactNode
}

/** The filters of a collection page, one submenu for each. */
export const CollectionFilterMenu = ({ count, children }: CollectionFilterMenuProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<CollectionFilterButton count={count} />} />
    <DropdownMenuContent className="min-w-48">{children}</DropdownMenuContent>
  </DropdownMenu>
)

interface FilterSubmenuProps {
  icon: LucideIcon
  label: string
  options: readonly FilterOption[]
  chosen: readonly string[]
  onToggle: (value: string) => void
}

export const FilterSubmenu = ({ icon: Icon, label, options, chosen, onToggle }: FilterSubmenuProps) => (
  <DropdownMenuSub>
    <DropdownMenuSubTrigger>
      <Icon />
      {label}
      <SubTriggerCount count={chosen.length} />
    </DropdownMenuSubTrigger>
    <DropdownMenuSubContent className="max-h-96 min-w-52 overflow-y-auto">
      {options.map(({ value, label: text, count }) => {
        const checked = chosen.includes(value)
        return (
          <DropdownMenuCheckboxItem
            key={value}
            checked={checked}
            className={FILTER_ITEM_CLASS}
            onCheckedChange={() => onToggle(value)}
          >
            <HoverCheck checked={checked} />
            {text}
            <CountBadge count={count} />
          </DropdownMenuCheckboxItem>
        )
      })}
    </DropdownMenuSubContent>
  </DropdownMenuSub>
)

/** Counts rows by their value, in the order in which the values first appear. Rows without a value count nowhere. */
export function countValues<Row>(
  rows: readonly Row[],
  valueOf: (row: Row) => string | null | undefined,
): ReadonlyMap<string, number> {
  const counts = new Map<string, number>()
  for (const row of rows) {
    const value = valueOf(row)
    if (value) counts.set(value, (counts.get(value) ?? 0) + 1)
  }
  return counts
}

/** The number of filters that hold a value. */
export const countActiveFilters = (filters: Readonly<Record<string, readonly string[]>>): number =>
  Object.values(filters).filter(({ length }) => length > 0).length
