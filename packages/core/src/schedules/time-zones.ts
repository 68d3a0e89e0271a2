import { twoDigits } from '../lib/two-digits.ts'

/** Listed first, after the current time zone and the system's. */
export const COMMON_TIMEZONES: readonly string[] = [
  'UTC',
  'America/Los_Angeles',
  'America/Denver',
  'America/Chicago',
  'America/New_York',
  'America/Sao_Paulo',
  'Europe/London',
  'Europe/Berlin',
  'Europe/Paris',
  'Europe/Moscow',
  'Africa/Cairo',
  'Asia/Dubai',
  'Asia/Kolkata',
  'Asia/Bangkok',
  'Asia/Shanghai',
  'Asia/Singapore',
  'Asia/Tokyo',
  'Australia/Sydney',
  'Pacific/Auckland',
]

const resolvedZone = (timeZone?: string): string =>
  new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone

let commonNames: Map<string, string> | undefined

/**
 * Chromium still uses old names for some time zones, such as "Asia/Calcutta". Here each zone must have a single name.
 */
function presentName(resolved: string): string {
  if (COMMON_TIMEZONES.includes(resolved)) return resolved // the map below takes long to create
  commonNames ??= new Map(COMMON_TIMEZONES.map((name) => [resolvedZone(name), name]))
  return commonNames.get(resolved) ?? resolved
}

/**
 * The name under which pickers list a time zone. Without this, a schedule with another spelling would add a duplicate
 * entry. Null for an unknown zone, and for "Local", which the server interprets as its own time zone.
 */
export function canonicalPickerZone(name: string): string | null {
  // `Intl` also accepts offsets, which the server doesn't support.
  if (/^[+-]/.test(name)) return null
  try {
    return presentName(resolvedZone(name))
  } catch {
    return null
  }
}

let machineZone = ''

/** The machine's time zone, resolved once per page. */
export function browserTimezone(): string {
  machineZone ||= canonicalPickerZone(Intl.DateTimeFormat().resolvedOptions().timeZone) ?? 'UTC'
  return machineZone
}

export function supportedTimezones(): readonly string[] {
  try {
    const zones = Intl.supportedValuesOf('timeZone')
    return zones.length > 0 ? zones.map(presentName) : COMMON_TIMEZONES
  } catch {
    return COMMON_TIMEZONES
  }
}

/** The options of a time zone picker. `current` comes first and stays unchanged. */
export const timezoneOptions = (current: string): string[] => [
  ...new Set([current, browserTimezone(), ...COMMON_TIMEZONES, ...supportedTimezones()].filter(Boolean)),
]

/** Current city names for zones that the browser lists under an old spelling. */
const cityNames = new Map([
  ['Africa/Asmera', 'Asmara'],
  ['America/Godthab', 'Nuuk'],
  ['Asia/Katmandu', 'Kathmandu'],
  ['Asia/Rangoon', 'Yangon'],
  ['Asia/Saigon', 'Ho Chi Minh City'],
  ['Atlantic/Faeroe', 'Faroe'],
  ['Europe/Kiev', 'Kyiv'],
])

/** The city of a time zone, such as "Buenos Aires" for "America/Argentina/Buenos_Aires". */
export const cityLabel = (zone: string): string =>
  cityNames.get(zone) ?? zone.slice(zone.lastIndexOf('/') + 1).replaceAll('_', ' ')

const HOUR_MS = 3_600_000
let offsets = new Map<string, string>()
let offsetsHour = 0

/**
 * The zone's current UTC offset, such as "UTC+5:30". Empty for UTC and for an unknown zone. Cached for an hour, because
 * computing it for all zones is too slow for a search.
 */
export function offsetFor(zone: string): string {
  const hour = Math.floor(Date.now() / HOUR_MS)
  if (hour !== offsetsHour) [offsets, offsetsHour] = [new Map(), hour]
  let offset = offsets.get(zone)
  if (offset === undefined) offsets.set(zone, (offset = zone === 'UTC' ? '' : readOffset(zone)))
  return offset
}

const clockFields = { year: 'numeric', month: 'numeric', day: 'numeric', hour: 'numeric', minute: 'numeric' } as const

function readOffset(timeZone: string): string {
  const now = Math.floor(Date.now() / 60_000) * 60_000
  let parts: Intl.DateTimeFormatPart[]
  try {
    // Computed from the local time, because `timeZoneName` is five times slower.
    parts = new Intl.DateTimeFormat('en', { timeZone, hourCycle: 'h23', ...clockFields }).formatToParts(now)
  } catch {
    return ''
  }
  const part = (type: Intl.DateTimeFormatPartTypes) => Number(parts.find((other) => other.type === type)?.value)
  const clock = Date.UTC(part('year'), part('month') - 1, part('day'), part('hour'), part('minute'))
  const minutes = Math.abs(clock - now) / 60_000
  const rest = minutes % 60
  return `UTC${clock < now ? '-' : '+'}${Math.floor(minutes / 60)}${rest ? `:${twoDigits(rest)}` : ''}`
}
