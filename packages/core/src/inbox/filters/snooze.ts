/** Who puts something off at night wants it in the morning, not the next night. */
const NIGHT_START_HOUR = 20
const NIGHT_END_HOUR = 6
const MORNING_HOUR = 9

/** Where the choice of a time begins. */
export const INBOX_SNOOZE_MORNING = '09:00'
/** Days from today that can be chosen. */
export const LAST_SNOOZE_DAY = 365

const HOUR = 3_600_000
/** The server takes no later time. */
const LONGEST_SNOOZE = 366 * 24 * HOUR

const PRESETS = [
  { preset: 'hours_1', hours: 1 },
  { preset: 'hours_3', hours: 3 },
  { preset: 'days_1', days: 1 },
  { preset: 'days_3', days: 3 },
  { preset: 'weeks_1', days: 7 },
] as const

interface InboxSnoozeOption {
  preset: (typeof PRESETS)[number]['preset']
  until: Date
}

/** Soonest first. Days keep the clock's reading, also where clocks change in between. */
export function inboxSnoozeOptions(now: Date): InboxSnoozeOption[] {
  const isNight = now.getHours() >= NIGHT_START_HOUR || now.getHours() < NIGHT_END_HOUR
  return PRESETS.map((choice) => {
    if ('hours' in choice) return { preset: choice.preset, until: new Date(now.getTime() + choice.hours * HOUR) }
    const until = new Date(now)
    until.setDate(until.getDate() + choice.days)
    if (isNight) until.setHours(MORNING_HOUR, 0, 0, 0)
    return { preset: choice.preset, until }
  })
}

/** A day and a time of day, "HH:MM", as one moment. Null for one that has passed, is too far off, or is none. */
export function inboxSnoozePickedTime(day: Date, time: string, now: Date): Date | null {
  const [, hours, minutes] = /^\s*(\d+)\s*:\s*(\d+)\s*$/.exec(time) ?? []
  if (hours === undefined) return null
  const until = new Date(day.getFullYear(), day.getMonth(), day.getDate(), Number(hours), Number(minutes))
  const ahead = until.getTime() - now.getTime()
  return ahead > 0 && ahead <= LONGEST_SNOOZE ? until : null
}
