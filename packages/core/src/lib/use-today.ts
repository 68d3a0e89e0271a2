import { useEffect, useState } from 'react'
import { dateOnlyToLocalDate, addDaysDateOnly, todayDateOnly } from './dates.ts'

/** The viewer's day, YYYY-MM-DD, also after midnight. */
export function useToday(): string {
  const [today, setToday] = useState(todayDateOnly)
  useEffect(() => {
    const midnight = dateOnlyToLocalDate(addDaysDateOnly(1))
    const timer = setTimeout(() => setToday(todayDateOnly()), midnight ? midnight.getTime() - Date.now() : 3_600_000)
    return () => clearTimeout(timer)
  }, [today])
  return today
}
