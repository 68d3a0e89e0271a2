import { useEffect, useState } from 'react'
import { dateOnlyToLocalDate, todayDateOnly } from './dates.ts'

/** Today's date in the viewer's time zone (YYYY-MM-DD). Updates at midnight. */
export function useToday(): string {
  const [today, setToday] = useState(todayDateOnly)
  useEffect(() => {
    const midnight = dateOnlyToLocalDate(today)!
    midnight.setDate(midnight.getDate() + 1)
    const timer = setTimeout(() => setToday(todayDateOnly()), midnight.getTime() - Date.now() + 1000)
    return () => clearTimeout(timer)
  }, [today])
  return today
}
