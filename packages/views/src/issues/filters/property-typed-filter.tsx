/*
 * Filters a property by a value that the user types, with operator buttons if the type has more
 * than one operator, and a separate row for issues without a value. The stored members are the
 * source of truth, while the typed text and a newly chosen operator are local drafts. `commit`
 * combines the two into a complete new list of members and hands it to `onSetValues`. Choosing an
 * operator commits at once; typing commits when `TypedBox` calls `onCommit`.
 */
import {
  NO_PROPERTY_VALUE,
  PROPERTY_FILTER_OP_SYMBOLS,
  PROPERTY_FILTER_OPS_BY_TYPE,
  type PropertyFilterMember,
  propertyFilterValueKey,
} from '@quorvel/core/issues/filters/property-filter.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isScalarPropertyType } from '@quorvel/core/properties/property-types.ts'
import { DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useId, useState, type KeyboardEvent } from 'react'
import type { PropertyFilterOptionsProps } from './property-filter-options.tsx'
import { TypedBox, useTypedText } from './typed-box.tsx'
import { FilterItem } from './value-list.tsx'

/** Stops keys that the surrounding menu would handle, except those that leave the control. */
const stopScalarMenuKeys = (event: KeyboardEvent) => {
  if (event.key !== 'Escape' && event.key !== 'Tab') event.stopPropagation()
}

const isNone = (member: PropertyFilterMember) => member === NO_PROPERTY_VALUE

/** Filters by a typed value and a comparison operator. */
export function PropertyTypedFilter({
  property: { type },
  counts,
  selected,
  onSetValues,
  fixedIds,
  fixedTitle,
}: PropertyFilterOptionsProps) {
  const { t } = useT('issues')
  // Radio buttons with the same `name` form one group in the browser, so the name must be unique
  // for each filter on the page.
  const group = useId()
  // "is" always comes first. Types that aren't scalar have nothing else, and the operator buttons
  // are then left out.
  const operators = isScalarPropertyType(type) ? ['is', ...(PROPERTY_FILTER_OPS_BY_TYPE[type] ?? [])] : ['is']
  // A single fixed member locks the operators, the field and the "none" row together, because a
  // change to any of them would replace the whole list.
  const isLocked = (fixedIds?.size ?? 0) > 0

  // Only the first member with a value is shown, and `commit` stores at most one.
  const committed = selected.find((member) => !isNone(member))
  const committedKey = committed === undefined ? '' : propertyFilterValueKey(committed)
  // A plain string stands for "is". An object such as `{ op: 'before', value }` brings its own
  // operator.
  const committedOp = typeof committed === 'object' ? committed.op : 'is'
  const committedText = typeof committed === 'object' ? committed.value : (committed ?? '')
  // Remembers the chosen operator while the field is empty, because filters without a value can't be stored.
  const [pending, setPending] = useState<{ op: string; over: string }>()
  // Setting state during rendering makes React render again at once with the new state. The choice
  // was made over a certain stored value, so it lapses when that value changes, whether through
  // `commit` or from elsewhere.
  if (pending && pending.over !== committedKey) setPending(undefined)
  // If nothing is stored, the key is '' and choosing "before" remembers it over ''. The empty
  // field stores nothing, so the button stays on "before". Once a date is committed, the key
  // changes, the choice is dropped, and `committedOp` supplies "before".
  const op = pending?.over === committedKey ? pending.op : committedOp
  const [typed, setTyped] = useTypedText(committedText)

  const hasNone = selected.some(isNone)
  // Puts "none" last each time, which gives the comparison in `commit` a stable order.
  const withNone = (members: PropertyFilterMember[], none: boolean) => [
    ...members,
    ...(none ? [NO_PROPERTY_VALUE] : []),
  ]
  const commit = (text: string, nextOp: string) => {
    const value = text.trim()
    // As a plain member, this text would mean "no value" instead of a search for the text itself.
    if (value === NO_PROPERTY_VALUE) return
    // An empty field removes the value but leaves "none" as it was. With "is", ' 5 ' becomes the
    // plain string '5'; with another operator it becomes an object with that operator and '5'.
    const members = value === '' ? [] : [nextOp === 'is' ? value : { op: nextOp, value }]
    const next = withNone(members, hasNone)
    // Skips the update if the keys are the same, for example when the field is left without an
    // edit.
    if (next.map(propertyFilterValueKey).join('\n') !== selected.map(propertyFilterValueKey).join('\n'))
      onSetValues(next)
  }
  const operatorLabel = (operator: string) => {
    if (operator === 'is') return type === 'number' ? '=' : t(($) => $.pickers.custom_property.op_is)
    // Only these three operators have a translated name. The others show their symbol, or their
    // own name if there is none.
    if (operator === 'contains' || operator === 'before' || operator === 'after')
      return t(($) => $.pickers.custom_property[`op_${operator}`])
    return PROPERTY_FILTER_OP_SYMBOLS[operator] ?? operator
  }

  return (
    <>
      {operators.length > 1 && (
        <div
          role="radiogroup"
          aria-label={t(($) => $.pickers.custom_property.operator_label)}
          className="flex gap-0.5 p-1"
        >
          {operators.map((operator) => (
            <label
              key={operator}
              className="flex h-7 flex-1 cursor-default items-center justify-center rounded-sm px-2 text-label font-normal text-muted-foreground has-checked:bg-muted has-checked:text-foreground has-focus-visible:outline-2 has-focus-visible:outline-ring has-disabled:opacity-50"
            >
              <input
                type="radio"
                name={group}
                className="sr-only"
                disabled={isLocked}
                checked={operator === op}
                onKeyDown={stopScalarMenuKeys}
                onChange={() => {
                  setPending({ op: operator, over: committedKey })
                  // The new operator is passed along because `op` still holds the old one until
                  // the next render.
                  commit(typed, operator)
                }}
              />
              {operatorLabel(operator)}
            </label>
          ))}
        </div>
      )}
      <div className="p-1">
        <TypedBox
          kind={type === 'number' || type === 'date' ? type : type === 'url' || type === 'multi_url' ? 'url' : 'text'}
          typed={typed}
          onType={setTyped}
          onCommit={() => commit(typed, op)}
          keepsTextFor="[role=menuitemcheckbox]"
          disabled={isLocked}
          onKeyDown={stopScalarMenuKeys}
        />
      </div>
      <DropdownMenuSeparator />
      <FilterItem
        value={{ value: NO_PROPERTY_VALUE, label: t(($) => $.pickers.custom_property.none) }}
        checked={hasNone}
        disabled={isLocked}
        title={isLocked ? fixedTitle : undefined}
        count={counts?.get(NO_PROPERTY_VALUE)}
        onToggle={() =>
          onSetValues(
            withNone(
              selected.filter((member) => !isNone(member)),
              !hasNone,
            ),
          )
        }
      />
    </>
  )
}
