/** Offered first, after the zone in use and the machine's own. */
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

/** Chromium still resolves and lists some zones by their old name, such as "Asia/Calcutta". Each zone must have a single name here. */
function presentName(resolved: string): string {
  commonNames ??= new Map(COMMON_TIMEZONES.map((name) => [resolvedZone(name), name]))
  return commonNames.get(resolved) ?? resolved
}

/**
 * The name under which pickers list a zone, whatever its spelling: a schedule that kept another one would add a second entry for it. Null for
 * what is no zone of this page, such as "Local", which the server takes for its own.
 */
export function canonicalPickerZone(name: string): string | null {
  // `Intl` also takes offsets, which the server doesn't know.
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

/** What a zone picker offers. `current` comes first, as it is written. */
export const timezoneOptions = (current: string): string[] => [
  ...new Set([current, browserTimezone(), ...COMMON_TIMEZONES, ...supportedTimezones()].filter(Boolean)),
]

/** What people call a city whose zone the page still lists by an old spelling. */
const cityNames = new Map([
  ['Africa/Asmera', 'Asmara'],
  ['America/Godthab', 'Nuuk'],
  ['Asia/Katmandu', 'Kathmandu'],
  ['Asia/Rangoon', 'Yangon'],
  ['Asia/Saigon', 'Ho Chi Minh City'],
  ['Atlantic/Faeroe', 'Faroe'],
  ['Europe/Kiev', 'Kyiv'],
])

/** "Buenos Aires" for "America/Argentina/Buenos_Aires". */
export const cityLabel = (zone: string): string =>
  cityNames.get(zone) ?? zone.slice(zone.lastIndexOf('/') + 1).replaceAll('_', ' ')

const HOUR_MS = 3_600_000
let offsets = new Map<string, string>()
let offsetsHour = 0

/**
 * How far a zone is from UTC now: "UTC+5:30". Empty for UTC itself and for what is no zone. Kept for the hour, since working it out for all
 * zones takes longer than a search may.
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
    // `timeZoneName` would tell the offset itself, and takes five times as long.
    parts = new Intl.DateTimeFormat('en', { timeZone, hourCycle: 'h23', ...clockFields }).formatToParts(now)
  } catch {
    return ''
  }
  const part = (type: Intl.DateTimeFormatPartTypes) => Number(parts.find((other) => other.type === type)?.value)
  const clock = Date.UTC(part('year'), part('month') - 1, part('day'), part('hour'), part('minute'))
  const minutes = Math.abs(clock - now) / 60_000
  const rest = minutes % 60
  return `UTC${clock < now ? '-' : '+'}${Math.floor(minutes / 60)}${rest ? `:${String(rest).padStart(2, '0')}` : ''}`
}
