import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useSyncExternalStore } from 'react'

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** Elapsed time of an active run, like "3m 07s". Empty for an invalid start. */
export function formatDuration(fromIso: string, nowMs: number): string {
  const from = Date.parse(fromIso)
  if (Number.isNaN(from)) return ''
  const seconds = Math.max(0, Math.round((nowMs - from) / 1000))
  const minutes = Math.floor(seconds / 60)
  if (minutes === 0) return `${seconds}s`
  if (minutes < 60) return `${minutes}m ${twoDigits(seconds % 60)}s`
  return `${Math.floor(minutes / 60)}h ${twoDigits(minutes % 60)}m`
}

/** When a run started, or when it was created if it hasn't started yet. */
export const activeSince = ({ status, started_at, dispatched_at, created_at }: AgentTask): string =>
  (status === 'running' && (started_at ?? dispatched_at)) || created_at

let now = Date.now()
const listeners = new Set<() => void>()
let timer: ReturnType<typeof setInterval> | undefined

function tick() {
  now = Date.now()
  for (const listen of listeners) listen()
}

/** One timer for the whole page. It only runs while there are subscribers. */
function subscribe(listener: () => void): () => void {
  if (listeners.size === 0) {
    now = Date.now()
    timer = setInterval(tick, 1000)
  }
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size === 0) clearInterval(timer)
  }
}
const subscribeToNothing = () => () => {}

/** The current time, updated every second. */
export const useActivityNow = (isTicking = true): number =>
  useSyncExternalStore(isTicking ? subscribe : subscribeToNothing, () => now)
