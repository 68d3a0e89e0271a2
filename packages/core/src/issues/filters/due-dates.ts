const DAY = 86_400_000

/** Lists ask for the same few days over and over. */
const dayNumbers = new Map<string, number | undefined>()

function dayNumber(day: string | null | undefined): number | undefined {
  if (!day) return undefined
  if (!dayNumbers.has(day)) dayNumbers.set(day, readDay(day))
  return dayNumbers.get(day)
}

/** Counted on the calendar alone: no time zone and no change of clocks can shift a day. */
function readDay(day: string): number | undefined {
  const time = /^\d{4}-\d{2}-\d{2}$/.test(day) ? Date.parse(`${day}T00:00:00Z`) : Number.NaN
  // 30 February reads as 2 March.
  return Number.isNaN(time) || new Date(time).toISOString().slice(0, 10) !== day ? undefined : time / DAY
}

/** Whether an issue is due in this bucket on the viewer's day `today`, by the server's rule. Weeks run from Monday to Sunday. */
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
