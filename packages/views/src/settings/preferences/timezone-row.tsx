import { api } from '@quorvel/core/api/client.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { receiveUser } from '@quorvel/core/auth/receive-user.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { browserTimezone, offsetFor, timezoneOptions } from '@quorvel/core/schedules/time-zones.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ChevronsUpDown } from 'lucide-react'
import { useMemo, useState } from 'react'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsRow } from '../blocks/settings-row.tsx'

/** Returns the UTC offset of a time zone. Unlike `offsetFor`, also returns one for UTC itself. */
export const utcOffset = (zone: string): string => (zone === 'UTC' ? 'UTC+0' : offsetFor(zone))

interface ZoneEntry {
  /** The value to store in the account. Empty for "same as the device". */
  stored: string
  name: string
  offset: string
  searched: string
}

/** Returns the entry "same as the device", followed by all time zones. */
function zoneEntries(current: string, suffix: string): ZoneEntry[] {
  const device = browserTimezone()
  const entry = (stored: string, name: string, note: string): ZoneEntry => ({
    stored,
    name: stored ? name : `${name} ${note}`,
    offset: utcOffset(name),
    searched: `${name} ${note}`.toLowerCase(),
  })
  return [entry('', device, suffix), ...timezoneOptions(current).map((zone) => entry(zone, zone, utcOffset(zone)))]
}

/** Selects the time zone in which times are shown, on all devices of the user. */
export function TimezoneRow() {
  const { t } = useT('settings')
  const stored = useAuthStore((state) => state.user?.timezone?.trim()) ?? ''
  const report = useReportedChange()
  const [isOpen, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const label = t(($) => $.preferences.timezone.title)
  const suffix = t(($) => $.preferences.timezone.browser_suffix)
  const current = stored || browserTimezone()

  // Only calculated when the list opens, because it needs the offsets of several hundred time zones.
  const entries = useMemo(() => (isOpen ? zoneEntries(current, suffix) : []), [isOpen, current, suffix])
  const query = search.trim().toLowerCase()
  const found = useMemo(() => entries.filter(({ searched }) => searched.includes(query)), [entries, query])

  const choose = async (timezone: string) => {
    setOpen(false)
    if (timezone === stored) return
    await report(
      async () => receiveUser(await api.updateMe({ timezone }), ['timezone']),
      t(($) => $.preferences.timezone.sync_failed),
    )
  }

  return (
    <SettingsRow anchor="timezone" label={label} description={t(($) => $.preferences.timezone.hint)} size="select-wide">
      <PropertyPicker
        open={isOpen}
        onOpenChange={setOpen}
        triggerRender={<Button variant="outline" aria-label={label} className="min-w-0 justify-start text-body" />}
        trigger={
          <>
            <span className="truncate">{stored ? current : `${current} ${suffix}`}</span>
            <span className="ml-auto text-muted-foreground tabular-nums">{utcOffset(current)}</span>
            <ChevronsUpDown size={14} className="text-muted-foreground" />
          </>
        }
        width="w-80"
        searchable
        searchPlaceholder={t(($) => $.preferences.timezone.search)}
        onSearchChange={setSearch}
      >
        {isOpen && found.length === 0 && (
          <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
            {t(($) => $.preferences.timezone.empty)}
          </p>
        )}
        {isOpen && (
          <LongList entries={found}>
            {(zone) => (
              <PickerItem key={zone.stored} selected={zone.stored === stored} onClick={() => void choose(zone.stored)}>
                <span className="truncate">{zone.name}</span>
                <span className="ml-auto flex-none text-caption text-faint-foreground tabular-nums">{zone.offset}</span>
              </PickerItem>
            )}
          </LongList>
        )}
      </PropertyPicker>
    </SettingsRow>
  )
}
