import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { onInboxInvalidate, onInboxSummaryInvalidate } from './cache/appliers.ts'
import { snoozedInboxOptions } from './inbox-list.ts'

/** The server needs a moment to end a snooze. */
const WAKE_SLACK_MS = 1500
/** Browsers fire a timer with a longer delay immediately. */
const MAX_TIMER_MS = 2 ** 31 - 1

const earliestEnd = (snoozed: { snoozed_until: string }[]): number | null => {
  const ends = snoozed.map(({ snoozed_until }) => Date.parse(snoozed_until)).filter((end) => !Number.isNaN(end))
  return ends.length > 0 ? Math.min(...ends) : null
}

/**
 * Refetches the inbox when the next snooze ends, because the server sends no event for it. Mount it once for a
 * workspace.
 */
export function useInboxSnoozeWake(wsId: string): void {
  const cache = useQueryClient()
  const { data: wakeAt = null } = useQuery({ ...snoozedInboxOptions(wsId), select: earliestEnd })
  useEffect(() => {
    if (wsId === '' || wakeAt === null) return undefined
    const wake = () => {
      onInboxInvalidate(cache, wsId)
      onInboxSummaryInvalidate(cache)
    }
    let timer: number | undefined
    const arm = () => {
      const delay = wakeAt + WAKE_SLACK_MS - Date.now()
      if (delay <= 0) wake()
      else timer = window.setTimeout(delay > MAX_TIMER_MS ? arm : wake, Math.min(delay, MAX_TIMER_MS))
    }
    arm()
    if (timer === undefined) return undefined
    // Timers are delayed while the computer sleeps.
    const onFocus = () => {
      if (Date.now() >= wakeAt) wake()
    }
    window.addEventListener('focus', onFocus)
    return () => {
      clearTimeout(timer)
      window.removeEventListener('focus', onFocus)
    }
  }, [cache, wsId, wakeAt])
}
