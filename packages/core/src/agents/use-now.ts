import { useEffect, useState } from 'react'
import { subscribeToPresenceTick } from './presence-tick.ts'

/**
 * The current time in milliseconds, updated twice a minute. For values that change with time alone, such as a machine's
 * health.
 */
export function useNow(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => subscribeToPresenceTick(() => setNow(Date.now())), [])
  return now
}
