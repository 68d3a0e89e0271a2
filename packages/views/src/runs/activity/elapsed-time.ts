import { serverNow } from '@quorvel/core/api/server-clock.ts'
import { createSharedInterval } from '@quorvel/core/lib/shared-interval.ts'
import { twoDigits } from '@quorvel/core/lib/two-digits.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useSyncExternalStore } from 'react'

/**
 * Formats the duration of a run or a part of it, like "3m 07s". The second number has two digits, so that the values in
 * a column align.
 */
export function formatLaneTotal(ms: number): string {
  const seconds = Math.round(ms / 1000)
  const minutes = Math.floor(seconds / 60)
  if (minutes === 0) return `${seconds}s`
  if (minutes < 60) return `${minutes}m ${twoDigits(seconds % 60)}s`
  return `${Math.floor(minutes / 60)}h ${twoDigits(minutes % 60)}m`
}

/** Formats the time since an active run started. Returns an empty text if the start is invalid. */
export function formatDuration(fromIso: string, nowMs: number): string {
  const from = Date.parse(fromIso)
  return Number.isNaN(from) ? '' : formatLaneTotal(Math.max(0, nowMs - from))
}

/** When a run started, or when it was created if it hasn't started yet. */
export const activeSince = ({ status, started_at, dispatched_at, created_at }: AgentTask): string =>
  (status === 'running' && (started_at ?? dispatched_at)) || created_at

const subscribe = createSharedInterval(1000)
const subscribeToNothing = () => () => {}
const currentSecond = () => Math.floor(serverNow() / 1000) * 1000

/** The current time on the server's clock, with which runs are dated. Updated every second. */
export const useActivityNow = (isTicking = true): number =>
  useSyncExternalStore(isTicking ? subscribe : subscribeToNothing, currentSecond)
