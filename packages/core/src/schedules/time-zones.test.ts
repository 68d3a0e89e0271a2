/*
 * Checks how time zones get one listed name, in which order a picker offers them, and how their
 * city and offset are shown, using the real `Intl` data of the runtime. The clock and
 * `Intl.supportedValuesOf` are replaced in the tests whose results depend on them, and restored at
 * the end of each.
 */
import { expect, it, vi } from 'vitest'
import {
  browserTimezone,
  canonicalPickerZone,
  cityLabel,
  COMMON_TIMEZONES,
  offsetFor,
  supportedTimezones,
  timezoneOptions,
} from './time-zones.ts'

it.each([
  ['asia/shanghai', 'Asia/Shanghai'],
  ['utc', 'UTC'],
  ['Asia/Calcutta', 'Asia/Kolkata'],
  ['Asia/Kolkata', 'Asia/Kolkata'],
  ['Local', null],
  ['+05:30', null],
  ['UTC ', null],
  ['', null],
])('lists the zone "%s" as %s', (name, listed) => expect(canonicalPickerZone(name)).toBe(listed))

it('offers every zone once, those that are likely first', () => {
  const machine = browserTimezone()
  const options = timezoneOptions('Asia/Tokyo')
  // On a machine set to Tokyo, the machine's zone repeats the current one and is dropped, so the
  // first common zone, UTC, moves up.
  expect(options.slice(0, 2)).toEqual(['Asia/Tokyo', machine === 'Asia/Tokyo' ? 'UTC' : machine])
  expect(options.length).toBe(new Set(options).size)
  expect(options.length).toBeGreaterThan(400)
  expect(options.filter((zone) => canonicalPickerZone(zone) !== zone)).toEqual([])
  expect(timezoneOptions('')[0]).toBe(machine)
  // The stored name is listed unchanged. Otherwise the picker would show no selection.
  const typed = timezoneOptions('asia/shanghai')
  expect([typed[0], typed.includes('Asia/Shanghai')]).toEqual(['asia/shanghai', true])
})

it('offers the common zones where the page can list none', () => {
  const list = vi.spyOn(Intl, 'supportedValuesOf').mockImplementation(() => {
    throw new RangeError()
  })
  expect(supportedTimezones()).toEqual(COMMON_TIMEZONES)
  list.mockReturnValue([])
  expect(supportedTimezones()).toEqual(COMMON_TIMEZONES)
  list.mockRestore()
})

it('names a zone by its city and its distance from UTC, which changes with the season', () => {
  expect(cityLabel('America/Argentina/Buenos_Aires')).toBe('Buenos Aires')
  vi.useFakeTimers({ now: Date.parse('2026-01-15T12:34:56Z') })
  const offsets = () => ['UTC', 'Europe/Berlin', 'America/St_Johns', 'Asia/Kathmandu', 'Nowhere'].map(offsetFor)
  expect(offsets()).toEqual(['', 'UTC+1', 'UTC-3:30', 'UTC+5:45', ''])
  // The jump to July starts another hour, which empties the cache of `offsetFor`, so the winter
  // offsets can't be returned again.
  vi.setSystemTime(Date.parse('2026-07-15T12:34:56Z'))
  expect(offsets()).toEqual(['', 'UTC+2', 'UTC-2:30', 'UTC+5:45', ''])
  vi.useRealTimers()
})
