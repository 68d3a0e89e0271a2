import { useEffect, useState } from 'react'
import { subscribeToPresenceTick } from './presence-tick.ts'

/** The current time in milliseconds, renewed twice a minute. For what changes by the clock alone, such as a machine's health. */
export function useNowTick(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => subscribeToPresenceTick(() => setNow(Date.now())), [])
  return now
}
