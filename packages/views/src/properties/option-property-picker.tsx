/*
 * Offers the options from a property's own configuration, as a single choice or as a list that can
 * be toggled. Filtering by name happens locally, and each click reports the complete next value
 * through `onChange`. A single choice closes the picker at once; a multiple one stays open.
 */
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useState } from 'react'
import { ColorDot } from '../appearance/color-dot.tsx'
import { LongList } from '../pickers/long-list.tsx'
import { PickerEmpty, PickerItem } from '../pickers/picker-item.tsx'
import { PropertyPicker } from '../pickers/property-picker.tsx'
import { StateBox } from '../pickers/state-box.tsx'
import type { PropertyInputProps } from './custom-property-value-input.tsx'
import { listOf, MAX_OPTIONS, SEARCH_THRESHOLD, sharedState, withToggled } from './property-types.ts'

/** Picks one or several options of a property. */
export function OptionPropertyPicker({ property, value, partly, onChange, emptyRow, ...place }: PropertyInputProps) {
  const [search, setSearch] = useState('')
  const nameMatches = useNameMatch()
  const isMultiple = property.type === 'multi_select'
  // A single id is wrapped so that `includes` works for both types. At MAX_OPTIONS chosen entries
  // only the unchosen rows are disabled, so a full list can still be reduced.
  const chosen = isMultiple ? listOf(value) : [value]
  const shown = property.config.options.filter(({ name }) => nameMatches(name, search))
  const choose = (id: string) => {
    void onChange(isMultiple ? withToggled(value, id) : id)
    if (!isMultiple) place.onOpenChange(false)
  }
  // Whether there is a search field depends on the count of all options, not of the filtered ones,
  // so it doesn't vanish while the user types. The message for no matches needs a search text, so
  // a property without options doesn't show it.
  return (
    <PropertyPicker
      {...place}
      align="start"
      width="w-52"
      multiple={isMultiple}
      searchable={property.config.options.length > SEARCH_THRESHOLD}
      onSearchChange={setSearch}
    >
      {emptyRow}
      <LongList entries={shown}>
        {({ id, name, color }) => (
          <PickerItem
            key={id}
            selected={chosen.includes(id)}
            mark={isMultiple && partly && <StateBox state={sharedState(value, partly, id)} />}
            disabled={isMultiple && chosen.length >= MAX_OPTIONS && !chosen.includes(id)}
            truncationTooltip={name}
            onClick={() => choose(id)}
          >
            <ColorDot color={color} />
            <span className="truncate">{name}</span>
          </PickerItem>
        )}
      </LongList>
      {shown.length === 0 && search.trim() !== '' && <PickerEmpty />}
    </PropertyPicker>
  )
}
