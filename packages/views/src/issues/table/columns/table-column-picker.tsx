/*
 * Lets the user show and hide table columns in a menu with a search field. The trigger sits in a
 * deferred popup, which passes its open state to the menu, and the menu's content builds the list
 * of checkboxes. Which columns are visible is read from the view store and toggled there, while
 * the custom properties come from the caller.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { InputGroup, InputGroupAddon, InputGroupInput } from '@quorvel/ui/components/input-group.tsx'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { stopMenuSearchKeys } from '@quorvel/ui/lib/menu-search-keys.ts'
import { Search } from 'lucide-react'
import { useState, type ReactElement } from 'react'
import { DeferredPopup } from '../../../popups/deferred-popup.tsx'
import { useFrozenAnchor } from '../../../popups/use-frozen-anchor.ts'
import { useViewStore } from '../../surface/context/view-store.tsx'
import { TABLE_SYSTEM_COLUMNS } from './system-columns.ts'

interface TableColumnPickerProps {
  /**
   * The custom properties, listed in this order after the built-in columns.
   */
  properties: readonly Property[]
  /**
   * Rendered by the deferred popup and also by the menu as its own trigger.
   */
  trigger: ReactElement
  tooltip?: string
}

/** Selects the visible columns of the table. */
export const TableColumnPicker = ({ properties, trigger, tooltip }: TableColumnPickerProps) => (
  <DeferredPopup ariaHasPopup="menu" triggerRender={trigger} tooltip={tooltip}>
    {(open, setOpen) => <ColumnMenu {...{ properties, trigger, open, setOpen }} />}
  </DeferredPopup>
)

interface ColumnMenuProps extends TableColumnPickerProps {
  open: boolean
  setOpen: (open: boolean) => void
}

function ColumnMenu({ properties, trigger, open, setOpen }: ColumnMenuProps) {
  // A new column moves the button out of the window, and the menu must stay.
  const { trigger: button, anchor } = useFrozenAnchor(open)
  // The content is placed at `anchor` instead of the trigger, which is what keeps the menu still
  // when the trigger moves.
  return (
    <DropdownMenu open={open} onOpenChange={setOpen}>
      <DropdownMenuTrigger ref={button} render={trigger} />
      <DropdownMenuContent align="end" anchor={anchor} className="w-60">
        <ColumnItems properties={properties} />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function ColumnItems({ properties }: Pick<TableColumnPickerProps, 'properties'>) {
  const { t } = useT('issues')
  const locale = useLocale()
  // The visible columns as objects, so an item is checked if one of them has its key.
  const shown = useViewStore((state) => state.tableColumns)
  const toggleTableColumn = useViewStore((state) => state.toggleTableColumn)
  const [search, setSearch] = useState('')

  // The search text and the labels are lowercased by the same locale, because the rules differ: in
  // Turkish, "I" becomes a dotless "ı". Typing " STA " gives "sta" in English, which is found in a
  // label such as "Start date". If nothing but spaces is typed, all columns match.
  const query = search.trim().toLocaleLowerCase(locale)
  const matches = ({ label }: { label: string }) => label.toLocaleLowerCase(locale).includes(query)
  // The keys have to match those in the view store, since items are compared and toggled by key; a
  // property with the id `a1` becomes `property:a1`. Sections without a match are removed together
  // with their heading, and if both are gone, the text for no results appears.
  const sections = [
    {
      heading: t(($) => $.table.columns.system_section),
      items: TABLE_SYSTEM_COLUMNS.map((key) => ({ key, label: t(($) => $.table.columns[key]) })).filter(matches),
    },
    {
      heading: t(($) => $.table.columns.property_section),
      items: properties.map(({ id, name }) => ({ key: `property:${id}`, label: name })).filter(matches),
    },
  ].filter(({ items }) => items.length > 0)
  // Also used as the field's accessible name, as it has no visible label.
  const placeholder = t(($) => $.table.columns.search_placeholder)

  // The separator depends on the position after filtering: if only properties match, they come
  // first and have no line above them. The title's item is disabled, just as its header offers no
  // hiding.
  return (
    <>
      <InputGroup className="mb-1 h-(--button-height-sm)">
        <InputGroupAddon>
          <Search size={14} />
        </InputGroupAddon>
        <InputGroupInput
          value={search}
          placeholder={placeholder}
          aria-label={placeholder}
          className="px-2 text-label font-normal"
          onChange={(event) => setSearch(event.target.value)}
          onKeyDown={stopMenuSearchKeys}
        />
      </InputGroup>
      {sections.map(({ heading, items }, index) => (
        <DropdownMenuGroup key={heading}>
          {index > 0 && <DropdownMenuSeparator />}
          <DropdownMenuLabel>{heading}</DropdownMenuLabel>
          {items.map(({ key, label }) => (
            <DropdownMenuCheckboxItem
              key={key}
              checked={shown.some((column) => column.key === key)}
              disabled={key === 'title'}
              onCheckedChange={() => toggleTableColumn(key)}
            >
              <span className="truncate">{label}</span>
            </DropdownMenuCheckboxItem>
          ))}
        </DropdownMenuGroup>
      ))}
      {sections.length === 0 && (
        <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
          {t(($) => $.table.columns.no_results)}
        </p>
      )}
    </>
  )
}
