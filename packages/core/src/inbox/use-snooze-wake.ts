import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { onInboxInvalidate, onInboxSummaryInvalidate } from './cache/appliers.ts'
import { snoozedInboxOptions } from './inbox-list.ts'

/** The server has surely woken the issue by then. */
const WAKE_SLACK_MS = 1000
/** Longer delays overflow and fire at once. */
const MAX_TIMER_MS = 2 ** 31 - 1

/** No event tells that a snooze has ended: this reads the inbox again at that moment. Mounted once for a workspace. */
export function useInboxSnoozeWake(ws: string): void {
  const cache = useQueryClient()
  const { data: entries = [] } = useQuery(snoozedInboxOptions(ws))
  const times = entries.map(({ snoozed_until }) => Date.parse(snoozed_until)).filter((time) => !Number.isNaN(time))
  const nextWake = times.length > 0 ? Math.min(...times) : null
  useEffect(() => {
    if (!ws || nextWake === null) return undefined
    const wake = () => {
      onInboxInvalidate(cache, ws)
      onInboxSummaryInvalidate(cache)
    }
    let timer: ReturnType<typeof setTimeout> | undefined
    const arm = () => {
      const delay = nextWake - Date.now() + WAKE_SLACK_MS
      if (delay > 0) timer = setTimeout(delay > MAX_TIMER_MS ? arm : wake, Math.min(delay, MAX_TIMER_MS))
      else wake()
    }
    arm()
    // A sleeping computer holds timers back.
    const onFocus = () => {
      if (Date.now() >= nextWake) wake()
    }
    window.addEventListener('focus', onFocus)
    return () => {
      clearTimeout(timer)
      window.removeEventListener('focus', onFocus)
    }
  }, [cache, ws, nextWake])
}
