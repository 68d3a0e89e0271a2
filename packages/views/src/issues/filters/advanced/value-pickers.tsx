/*
 * Provides the three value editors of a condition row: a text box, a list for built-in fields and
 * a menu for custom properties. None of them stores the values. They take them from the condition
 * and report the complete new list or text, which the row then writes to the filter. Both pickers
 * compare values by `propertyFilterValueKey`.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { FilterValueKind } from '@quorvel/core/issues/filters/condition-operator.ts'
import type { FilterCondition } from '@quorvel/core/issues/filters/filter-tree.ts'
import { type PropertyFilterMember, propertyFilterValueKey } from '@quorvel/core/issues/filters/property-filter.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { ChevronDown } from 'lucide-react'
import { useCallback, useState } from 'react'
import { IconStack } from '../chips/value-icons.tsx'
import { summarize } from '../chips/summarize.ts'
import { matchesFilterQuery } from '../menu/matches-filter-query.ts'
import { PropertyFilterOptions } from '../property-filter-options.tsx'
import { TypedBox, useTypedText } from '../typed-box.tsx'
import { usePropertyValueName } from '../use-property-value-name.ts'
import type { FilterOption, FilterValueCatalog } from '../use-filter-value-catalog.tsx'
import { type FilterValueGroup, FilterValueList } from '../value-list.tsx'

const triggerClass = 'w-full min-w-0 justify-start font-normal'
const Chevron = () => <ChevronDown size={14} className="ml-auto flex-none text-muted-foreground" />

interface TypedValueInputProps {
  kind: FilterValueKind
  value: string
  onCommit: (text: string) => void
}

/**
 * Commits only if the trimmed text differs from the stored value. With "abc" stored, typing " abc
 * " changes nothing, while an emptied box commits an empty text. The text is passed on untrimmed.
 */
export function TypedValueInput({ kind, value, onCommit }: TypedValueInputProps) {
  const { t } = useT('issues')
  const [typed, setTyped] = useTypedText(value)
  return (
    <TypedBox
      kind={kind === 'number' || kind === 'date' ? kind : 'text'}
      typed={typed}
      onType={setTyped}
      onCommit={() => typed.trim() !== value && onCommit(typed)}
      label={t(($) => $.filters.advanced_values_label)}
      className="h-(--button-height-sm) text-label font-normal"
    />
  )
}

interface ValuePickerProps {
  condition: FilterCondition
  catalog: FilterValueCatalog
  onChange: (values: PropertyFilterMember[]) => void
}

/** Selects the values of a built-in field. Deleted values stay in the condition but are not listed. */
export function ValuePicker({ condition: { field, values }, catalog, onChange }: ValuePickerProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(false)
  const options = catalog(field)
  const selected = new Set(values.map(propertyFilterValueKey))
  // Follows the order of the catalog, not the order in which the values were picked, so the label
  // and icons on the button don't depend on the order of clicks.
  const chosen = options.filter(({ value }) => selected.has(value))
  const [first] = chosen
  // Counts deleted values too. Three values of which one was deleted give the first label and
  // "+2". If no value is found in the catalog, the summary is just the number of values.
  const rest = values.length - 1
  const summary = first ? `${first.label}${rest > 0 ? ` +${rest}` : ''}` : String(values.length)
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={t(($) => $.filters.advanced_values_label)}
        render={<Button variant="outline" size="sm" className={triggerClass} />}
      >
        {chosen.length > 0 && <IconStack icons={chosen.slice(0, 3).map(({ icon }) => icon)} />}
        {values.length === 0 ? (
          <span className="truncate text-muted-foreground">{t(($) => $.filters.advanced_values_placeholder)}</span>
        ) : (
          <span className="truncate">{summary}</span>
        )}
        <Chevron />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-64 gap-0 overflow-hidden p-0">
        <FilterValueList
          groupsFor={(query) => groupsOf(options.filter(({ label }) => matchesFilterQuery(label, query)))}
          selected={selected}
          onToggle={(value) =>
            onChange(selected.has(value) ? values.filter((held) => held !== value) : [...values, value])
          }
        />
      </PopoverContent>
    </Popover>
  )
}

/** Starts a new group wherever the heading changes. */
function groupsOf(options: readonly FilterOption[]): FilterValueGroup[] {
  // Options with the same heading end up in one group even if others stand between them, and the
  // groups keep the order in which their headings first appear. Options without a heading form a
  // group that has no `heading` key.
  const groups = Map.groupBy(options, ({ group }) => group)
  return [...groups].map(([heading, values]) => ({ ...(heading !== undefined && { heading }), values }))
}

interface PropertyValuePickerProps {
  condition: FilterCondition
  /** Undefined if the property was deleted. */
  property: Property | undefined
  onChange: (values: PropertyFilterMember[]) => void
}

/**
 * Without a property, the trigger is disabled and the menu has no options, but the row can still
 * be deleted or given another field.
 */
export function PropertyValuePicker({ condition: { values }, property, onChange }: PropertyValuePickerProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // The callback is memoized, so `usePropertyValueName` gets the same function until
  // `getActorName` changes.
  const nameOf = usePropertyValueName(useCallback(({ type, id }: ActorRef) => getActorName(type, id), [getActorName]))
  // Removes the members with this key. If the list didn't get shorter, the value was not selected,
  // so it is added at the end: toggling "b" turns "a, b" into "a", and toggling it again gives "a,
  // b".
  const toggle = (key: string) => {
    const others = values.filter((member) => propertyFilterValueKey(member) !== key)
    onChange(others.length < values.length ? others : [...values, key])
  }
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={!property}
        aria-label={t(($) => $.filters.advanced_values_label)}
        render={<Button variant="outline" size="sm" className={triggerClass} />}
      >
        {values.length === 0 ? (
          <span className="truncate text-muted-foreground">{t(($) => $.filters.advanced_values_placeholder)}</span>
        ) : (
          <span className="truncate">{summarize(values.map((member) => property && nameOf(property, member)))}</span>
        )}
        <Chevron />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="w-64">
        {property && (
          <PropertyFilterOptions property={property} selected={values} onToggle={toggle} onSetValues={onChange} />
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
