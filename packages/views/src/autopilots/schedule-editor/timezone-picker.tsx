/*
 * Lets the user pick a time zone from a searchable list behind a button that shows the city and
 * offset of the current one. The caller owns the value and supplies the options in display order;
 * only the open state and the search text live here. Typing changes the search text, which filters
 * the options, and choosing a row reports the zone and closes the list.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { cityLabel, offsetFor } from '@quorvel/core/schedules/time-zones.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ChevronDown, Globe } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerEmpty, PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

export interface TimezonePickerProps {
  /** The selected time zone, such as "Europe/Berlin". */
  value: string
  onChange: (zone: string) => void
  /** The available time zones, in the order in which they are listed. See `timezoneOptions`. */
  options: readonly string[]
  disabled?: boolean
  className?: string
  /** The accessible name, which describes the purpose of the time zone. */
  ariaLabel?: string
}

/**
 * Joins identifier, city and offset, so that "asia/kol", "kolkata" and "utc+5:30" all find
 * Asia/Kolkata. The query is in lower case too, so both sides must stay that way.
 */
const searchedText = (zone: string) => `${zone} ${cityLabel(zone)} ${offsetFor(zone)}`.toLowerCase()

export function TimezonePicker({ value, onChange, options, disabled, className, ariaLabel }: TimezonePickerProps) {
  const { t } = useT('autopilots')
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const query = search.trim().toLowerCase()
  // An empty query returns options itself, without building a new array.
  const found = useMemo(
    () => (query ? options.filter((zone) => searchedText(zone).includes(query)) : options),
    [options, query],
  )

  useEffect(() => {
    // Waits for the list to open, so that a page with a closed picker doesn't pay for the offsets.
    if (!open) return undefined
    // Calculates the offsets of several hundred time zones in advance, because that would delay the first keystroke of a
    // search.
    const timer = setTimeout(() => options.forEach(offsetFor))
    // Cancels the work if the list is closed or the options change before it has started.
    return () => clearTimeout(timer)
  }, [open, options])

  const city = cityLabel(value)
  // If there is no offset, the button and its accessible name show the city alone.
  const offset = offsetFor(value)
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      triggerRender={
        <Button
          variant="outline"
          disabled={disabled}
          aria-label={ariaLabel && `${ariaLabel}: ${[city, offset].filter(Boolean).join(' ')}`}
          className={cn('min-w-0 flex-initial justify-start font-normal', className)}
        />
      }
      trigger={
        <>
          <Globe size={16} className="text-muted-foreground" />
          <span className="truncate">{city}</span>
          {offset && <span className="text-muted-foreground tabular-nums">{offset}</span>}
          <ChevronDown size={14} className="ml-auto text-muted-foreground" />
        </>
      }
      align="start"
      width="w-64"
      searchable
      searchPlaceholder={t(($) => $.timezone_picker.search_placeholder)}
      onSearchChange={setSearch}
    >
      {open && found.length === 0 && <PickerEmpty />}
      {open && (
        <LongList entries={found}>
          {(zone) => (
            <PickerItem
              key={zone}
              selected={zone === value}
              onClick={() => {
                onChange(zone)
                setOpen(false)
              }}
            >
              <span className="truncate">{cityLabel(zone)}</span>
              <span className="ml-auto flex-none text-caption text-faint-foreground tabular-nums">
                {offsetFor(zone)}
              </span>
            </PickerItem>
          )}
        </LongList>
      )}
    </PropertyPicker>
  )
}
