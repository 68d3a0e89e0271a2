import type { FilterDimension } from '@quorvel/core/issues/filters/dimensions.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import {
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import type { KeyboardEvent, ReactNode } from 'react'
import type { TableFacet } from '../../surface/controller/issue-surface-controller.ts'
import type { FilterChip } from '../chips/chip-span.tsx'
import { FilterTriggerValue } from './filter-summary.tsx'

export interface FilterSectionConfig {
  /** Also the key of the section's chip. */
  key: string
  label: string
  /** The text for the menu's search, if it should contain more than the label. */
  searchText?: string
  icon: ReactNode
  dimension?: FilterDimension
  /** The counts that the submenu needs from the server. */
  facet?: TableFacet
  /** Makes the submenu wide enough for names. */
  hasNames?: boolean
  /** Whether the content has a search field, which gets the focus. */
  hasSearch?: boolean
  content: ReactNode
}

interface FilterSectionProps {
  section: FilterSectionConfig
  chip: FilterChip | undefined
  modified: boolean
  onOpenChange: (open: boolean) => void
}

/** The menu item for a filter. Its submenu mounts when it is opened. */
export const FilterSection = ({ section, chip, modified, onOpenChange }: FilterSectionProps) => (
  <DropdownMenuSub hasSearch={section.hasSearch} onOpenChange={onOpenChange}>
    <DropdownMenuSubTrigger>
      {section.icon}
      <span className="flex-none">{section.label}</span>
      <FilterTriggerValue chip={chip} modified={modified} />
    </DropdownMenuSubTrigger>
    <DropdownMenuSubContent
      className={section.hasNames ? 'w-64' : 'w-auto min-w-52'}
      onKeyDownCapture={passBetweenItemsAndSearch}
    >
      {section.content}
    </DropdownMenuSubContent>
  </DropdownMenuSub>
)

/** The menu handles only its own items, so this moves the focus between them and the search field of a list below. */
function passBetweenItemsAndSearch(event: KeyboardEvent<HTMLElement>) {
  const { key, target, currentTarget } = event
  const field = currentTarget.querySelector<HTMLElement>('[role=combobox]')
  const lastItem = [...currentTarget.querySelectorAll<HTMLElement>('[role^=menuitem]')].at(-1)
  if (!field || !lastItem || isImeComposing(event.nativeEvent)) return
  const marked = field.getAttribute('aria-activedescendant')
  const isAtTop = !marked || marked === currentTarget.querySelector('[data-picker-item]')?.id
  const isLeavingField = target === field && key === 'ArrowUp' && isAtTop
  const isLeavingItems = target === lastItem && key === 'ArrowDown'
  if (!isLeavingField && !isLeavingItems) return
  event.preventDefault()
  event.stopPropagation()
  ;(isLeavingField ? lastItem : field).focus()
}
