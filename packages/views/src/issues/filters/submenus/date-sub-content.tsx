/*
 * Lets the user filter issues by the day of their creation or last update, with presets or a range
 * from a calendar. The applied filter belongs to the caller and changes only through `onChange`.
 * The chosen field and the range in the calendar are local state, so both can be set before a
 * filter exists. A preset applies at once, while a range waits for the button and is discarded if
 * the calendar is closed first.
 */
import type { IssueDateFilter } from '@quorvel/core/issues/stores/view-state.ts'
import { addDaysDateOnly, dateOnlyToLocalDate, todayDateOnly, toDateOnly } from '@quorvel/core/lib/dates.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { LazyCalendar } from '@quorvel/ui/components/lazy-calendar.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useState } from 'react'

interface DateSubContentProps {
  value: IssueDateFilter | null
  /** Called with null to remove the filter. */
  onChange: (filter: IssueDateFilter | null) => void
}

/**
 * `to` can be missing while only one day has been chosen; `apply` then uses `from` for both ends.
 */
interface DateRange {
  from: Date | undefined
  to?: Date | undefined
}

/**
 * `days` includes today, and the start is moved by `1 - days`. For 7 that is -6: six earlier days
 * and today make seven. For 1 it is 0, so the range is today alone. The labels are keys of
 * translations, and `as const` keeps their exact types for the lookup.
 */
const PRESETS = [
  { days: 1, label: 'date_today' },
  { days: 3, label: 'date_last_3_days' },
  { days: 7, label: 'date_last_7_days' },
] as const

/** The submenu for filtering by creation or update date. It stays open after a selection. */
export function DateSubContent({ value, onChange }: DateSubContentProps) {
  const { t } = useT('issues')
  // Reads the filter only when the component is mounted. Later the field is kept here, so it
  // survives when the filter is cleared.
  const [field, setField] = useState<IssueDateFilter['field']>(value?.field ?? 'created_at')
  const [isPicking, setIsPicking] = useState(false)
  const [range, setRange] = useState<DateRange>()
  // With an active filter, the same days are applied to the other field at once. Without one, the
  // choice is only remembered for the next preset or range.
  const chooseField = (next: IssueDateFilter['field']) => {
    setField(next)
    if (value) onChange({ ...value, field: next })
  }
  const showCalendar = (isShown: boolean) => {
    setIsPicking(isShown)
    // Each opening starts again from the applied filter, so a range that was left without applying
    // it doesn't come back. Without a filter the range is undefined and the button is disabled.
    if (isShown) setRange(rangeOf(value))
  }
  const apply = () => {
    if (!range?.from) return
    // A single day becomes a range that starts and ends on it. Sorting makes `from` the earlier
    // day even if the two were chosen in reverse, which relies on a text form whose alphabetical
    // order is that of the days.
    const days = [range.from, range.to ?? range.from].map(toDateOnly).toSorted() as [string, string]
    onChange({ field, from: days[0], to: days[1] })
    setIsPicking(false)
  }
  return (
    <>
      <DropdownMenuRadioGroup value={field} onValueChange={chooseField}>
        <DropdownMenuLabel>{t(($) => $.filters.date_field)}</DropdownMenuLabel>
        <DropdownMenuRadioItem value="created_at" closeOnClick={false}>
          {t(($) => $.filters.date_created)}
        </DropdownMenuRadioItem>
        <DropdownMenuRadioItem value="updated_at" closeOnClick={false}>
          {t(($) => $.filters.date_updated)}
        </DropdownMenuRadioItem>
      </DropdownMenuRadioGroup>
      <DropdownMenuSeparator />
      {PRESETS.map(({ days, label }) => (
        <DropdownMenuItem
          key={label}
          closeOnClick={false}
          onClick={() => onChange({ field, from: addDaysDateOnly(1 - days), to: todayDateOnly() })}
        >
          {t(($) => $.filters[label])}
        </DropdownMenuItem>
      ))}
      <Popover open={isPicking} onOpenChange={showCalendar}>
        <PopoverTrigger
          nativeButton={false}
          render={<DropdownMenuItem closeOnClick={false}>{t(($) => $.filters.date_custom_range)}</DropdownMenuItem>}
        />
        <PopoverContent
          side="right"
          align="start"
          initialFocus={false}
          className="w-auto gap-0 p-0"
          // Prevents the surrounding menu from handling the calendar's arrow keys.
          onKeyDown={(event) => event.key !== 'Escape' && event.stopPropagation()}
        >
          <LazyCalendar
            mode="range"
            required // otherwise a second press on the same day removes it
            captionLayout="dropdown"
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- it was opened to choose days
            autoFocus
            selected={range}
            defaultMonth={range?.from}
            onSelect={setRange}
          />
          <div className="border-t border-border p-2">
            <Button size="sm" className="w-full" disabled={!range?.from} onClick={apply}>
              {t(($) => $.filters.date_apply)}
            </Button>
          </div>
        </PopoverContent>
      </Popover>
      {value && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem closeOnClick={false} onClick={() => onChange(null)}>
            {t(($) => $.filters.date_clear)}
          </DropdownMenuItem>
        </>
      )}
    </>
  )
}

/**
 * Converts the stored strings to local dates, which is what the calendar works with. Without a
 * start there is no range at all, even if an end is stored, since `apply` and the button both
 * depend on `from`.
 */
function rangeOf(filter: IssueDateFilter | null): DateRange | undefined {
  const from = dateOnlyToLocalDate(filter?.from)
  return from && { from, to: dateOnlyToLocalDate(filter?.to) }
}
