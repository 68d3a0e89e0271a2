/*
 * Draws filter chips at full and compact size, then display chips and a button that turns the sort
 * direction. One list of chips feeds both rows, so the sizes can be compared on equal content.
 * Only the direction is state; the chips themselves never change.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { SortDirection } from '@quorvel/core/issues/stores/view-state.ts'
import { DisplayChip } from '@quorvel/views/issues/display/display-chip.tsx'
import { SortDirectionButton } from '@quorvel/views/issues/display/sort-direction-button.tsx'
import { sortDirectionLabelKey } from '@quorvel/views/issues/display/sort-direction-label.ts'
import { ChipSpan, type FilterChip } from '@quorvel/views/issues/filters/chips/chip-span.tsx'
import { CircleDot, SignalHigh, Tag } from 'lucide-react'
import { useState } from 'react'
import { useWords } from '../settings.ts'

/** The parts of filter bars and display panels. */
export function FiltersAndDisplay() {
  const { t } = useT('issues')
  const words = useWords()
  const [direction, setDirection] = useState<SortDirection>('desc')
  // Fills in a complete chip, so a caller gives only what differs. The fields are spread last and
  // win over the defaults.
  const chip = (key: string, fields: Partial<FilterChip>): FilterChip => ({
    key,
    icon: <CircleDot />,
    label: t(($) => $.display.sort_status),
    value: words.daily,
    negated: false,
    // Does nothing, so a chip stays in place when its remove button is pressed.
    onRemove: () => {},
    ...fields,
  })
  // Covers a plain chip, a negated one and one with a very long value: two words repeated six
  // times, which tests the narrow compact row.
  const chips = [
    chip('status', {}),
    chip('priority', { icon: <SignalHigh />, label: t(($) => $.display.sort_priority), negated: true }),
    chip('label', { icon: <Tag />, value: `${words.daily}, ${words.weekly}, `.repeat(6) }),
  ]
  // The button label is looked up from the current direction, so it changes with each click, first
  // from 'desc' to 'asc'.
  return (
    <div className="flex flex-col items-start gap-6">
      <div className="flex flex-wrap gap-1.5">
        {chips.map((shown) => (
          <ChipSpan key={shown.key} chip={shown} />
        ))}
      </div>
      <div className="flex w-80 gap-1.5">
        {chips.map((shown) => (
          <ChipSpan key={shown.key} chip={shown} compact />
        ))}
      </div>
      <div className="flex items-center gap-1.5">
        <DisplayChip defaultPressed>{t(($) => $.display.sort_priority)}</DisplayChip>
        <DisplayChip>{t(($) => $.display.sort_due_date)}</DisplayChip>
        <DisplayChip disabled>{t(($) => $.display.sort_title)}</DisplayChip>
        <SortDirectionButton
          label={t(($) => $.display[sortDirectionLabelKey('created_at', direction)])}
          onClick={() => setDirection(direction === 'asc' ? 'desc' : 'asc')}
        />
      </div>
    </div>
  )
}
