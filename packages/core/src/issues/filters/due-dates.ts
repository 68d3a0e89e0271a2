const DAY = 86_400_000

/** Cached results of `readDay`, because lists contain the same few days many times. */
const dayNumbers = new Map<string, number | undefined>()

function dayNumber(day: string | null | undefined): number | undefined {
  if (!day) return undefined
  if (!dayNumbers.has(day)) dayNumbers.set(day, readDay(day))
  return dayNumbers.get(day)
}

/** The number of the day since 1970 in UTC, so that time zones and clock changes have no effect. */
function readDay(day: string): number | undefined {
  const time = /^\d{4}-\d{2}-\d{2}$/.test(day) ? Date.parse(`${day}T00:00:00Z`) : Number.NaN
  // Rejects invalid days such as 30 February, which would be parsed as 2 March.
  return Number.isNaN(time) || new Date(time).toISOString().slice(0, 10) !== day ? undefined : time / DAY
}

/**
 * Whether an issue's due date is in this range on the viewer's day `today`. Same rule as on the server. Weeks start on
 * Monday.
 */
export function dueDateMatches(dueDate: string | null | undefined, bucket: string, today: string): boolean {
  const due = dayNumber(dueDate)
  if (bucket === 'none') return due === undefined
  const now = dayNumber(today)
  if (due === undefined || now === undefined) return false
  // Day 0 was a Thursday.
  const monday = now - ((now + 3) % 7)
  switch (bucket) {
    case 'overdue':
      return due < now
    case 'today':
      return due === now
    case 'this_week':
      return due >= monday && due < monday + 7
    case 'next_7_days':
      return due >= now && due < now + 7
    default:
      return false
  }
}
