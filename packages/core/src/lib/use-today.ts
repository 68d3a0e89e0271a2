import { useSyncExternalStore } from 'react'
import { todayDateOnly } from './dates.ts'
import { createSharedInterval } from './shared-interval.ts'

// A timer until midnight would be late after the computer has slept.
const subscribe = createSharedInterval(30_000)

/** Today's date in the viewer's time zone (YYYY-MM-DD). Checked twice a minute. */
export const useToday = (): string => useSyncExternalStore(subscribe, todayDateOnly)
