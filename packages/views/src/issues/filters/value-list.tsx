import { useT } from '@quorvel/core/lib/use-t.ts'
import { CountBadge, FILTER_ITEM_CLASS, HoverCheck } from '@quorvel/ui/components/filter-menu-item.tsx'
import { DropdownMenuCheckboxItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useState, type ReactNode } from 'react'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerItem, PickerSection } from '../../pickers/picker-item.tsx'
import { PickerPanel } from '../../pickers/picker-panel.tsx'

/** A value that can be selected. */
export interface FilterValue {
  value: string
  label: string
  icon?: ReactNode
  /** Rendered instead of the icon and label. */
  content?: ReactNode
  /** Whether this value stands for issues without a value. */
  isNone?: boolean
}

interface FilterValueState {
  selected: ReadonlySet<string>
  counts?: ReadonlyMap<string, number> | undefined
  /** The values that define the open built-in view. They can't be changed. */
  fixed?: ReadonlySet<string> | undefined
  fixedTitle?: string | undefined
  /** Whether the maximum number of values is selected, so that no others can be added. */
  isFull?: boolean
  onToggle: (value: string) => void
}

export const ValueContent = ({ label, icon, content }: FilterValue) =>
  content ?? (
    <>
      {icon}
      <span className="min-w-0 truncate">{label}</span>
    </>
  )

interface FilterItemProps {
  value: FilterValue
  checked: boolean
  disabled?: boolean
  title?: string | undefined
  count?: number | undefined
  /** Rendered instead of the count. */
  countText?: ReactNode
  onToggle: () => void
}

/** A menu item for a value. Selecting it keeps the menu open. */
export const FilterItem = ({
  value,
  checked,
  disabled = false,
  title,
  count = 0,
  countText,
  onToggle,
}: FilterItemProps) => (
  <DropdownMenuCheckboxItem
    // Typing finds the item by its name, not by the emoji or initials before it.
    label={value.label}
    checked={checked}
    disabled={disabled}
    title={title}
    // Disabled items must receive hover events, because their tooltip explains why they are disabled.
    className={`${FILTER_ITEM_CLASS} data-disabled:pointer-events-auto`}
    onCheckedChange={onToggle}
  >
    <HoverCheck checked={checked} />
    <ValueContent {...value} />
    {count > 0 && (countText ?? <CountBadge count={count} />)}
  </DropdownMenuCheckboxItem>
)

interface FilterItemsProps extends FilterValueState {
  values: readonly FilterValue[]
}

export const FilterItems = ({ values, onToggle, ...state }: FilterItemsProps) =>
  values.map((value) => (
    <FilterItem key={value.value} value={value} {...stateOf(value, state)} onToggle={() => onToggle(value.value)} />
  ))

function stateOf(
  { value }: FilterValue,
  { selected, counts, fixed, fixedTitle, isFull = false }: Omit<FilterValueState, 'onToggle'>,
) {
  const checked = selected.has(value)
  const isFixed = fixed?.has(value) ?? false
  return {
    checked,
    disabled: isFixed || (isFull && !checked),
    title: isFixed ? fixedTitle : undefined,
    count: counts?.get(value) ?? 0,
  }
}

export interface FilterValueGroup {
  heading?: string
  values: readonly FilterValue[]
}

interface FilterValueListProps extends FilterValueState {
  /** Returns the groups that match the search text, which is trimmed and in lower case. */
  groupsFor: (query: string) => readonly FilterValueGroup[]
  /** Shown if there are no values and nothing is being searched. */
  emptyText?: string
  searchPlaceholder?: string
  header?: ReactNode
}

/**
 * A searchable list of values, for a submenu or a popover. It renders only the visible rows, because a workspace can have thousands of
 * people.
 */
export function FilterValueList({
  groupsFor,
  emptyText,
  onToggle,
  selected,
  counts,
  fixed,
  fixedTitle,
  isFull,
  ...panel
}: FilterValueListProps) {
  const { t } = useT('issues')
  const [search, setSearch] = useState('')
  const groups = groupsFor(search.trim().toLowerCase()).filter(({ values }) => values.length > 0)
  const hasResults = groups.some(({ values }) => values.some(({ isNone }) => !isNone))
  const note = hasResults ? undefined : search ? t(($) => $.filters.no_results) : emptyText

  const row = (value: FilterValue) => {
    const { checked, disabled, title, count } = stateOf(value, { selected, counts, fixed, fixedTitle, isFull })
    return (
      <PickerItem
        key={value.value}
        selected={checked}
        disabled={disabled}
        title={title}
        mark={<HoverCheck checked={checked} />}
        onClick={() => onToggle(value.value)}
      >
        <ValueContent {...value} />
        {count > 0 && <CountBadge count={count} />}
      </PickerItem>
    )
  }
  return (
    <PickerPanel
      searchable
      autoFocusSearch
      multiple
      searchPlaceholder={t(($) => $.filters.placeholder)}
      {...panel}
      search={search}
      onSearchChange={setSearch}
    >
      {groups.map(({ heading, values }, index) => {
        const rows = <LongList entries={values}>{row}</LongList>
        return heading ? (
          <PickerSection key={index} label={heading}>
            {rows}
          </PickerSection>
        ) : (
          <div key={index} role="presentation">
            {rows}
          </div>
        )
      })}
      {note && <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">{note}</p>}
    </PickerPanel>
  )
}
