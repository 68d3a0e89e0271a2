/** At night, options for days end in the morning instead of the next night. */
const NIGHT_START_HOUR = 20
const NIGHT_END_HOUR = 6
const MORNING_HOUR = 9

/** The default time when a person picks a day. */
export const INBOX_SNOOZE_MORNING = '09:00'
/** The number of days that can be chosen, starting from today. */
export const LAST_SNOOZE_DAY = 365

const HOUR = 3_600_000
/** The server refuses later times. */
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

/** Soonest first. Options for days keep the local time of day, even if a clock change lies in between. */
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

/** Combines a day with a time "HH:MM". Null if the time is invalid, has passed or is too far ahead. */
export function inboxSnoozePickedTime(day: Date, time: string, now: Date): Date | null {
  const [, hours, minutes] = /^\s*(\d+)\s*:\s*(\d+)\s*$/.exec(time) ?? []
  if (hours === undefined) return null
  const until = new Date(day.getFullYear(), day.getMonth(), day.getDate(), Number(hours), Number(minutes))
  const ahead = until.getTime() - now.getTime()
  return ahead > 0 && ahead <= LONGEST_SNOOZE ? until : null
}
