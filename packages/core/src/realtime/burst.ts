import { holdSyncCauses, runWithSyncCauses, type SyncCause } from './observer.ts'

/** In milliseconds. Equal times make windows of that length. */
export interface BurstTimes {
  wait: number
  longest: number
}

export interface Burst {
  call: () => void
  cancel: () => void
}

/**
 * Runs work once for many calls: `wait` after the last of them, but never later than `longest` after the first, so that a steady
 * stream of events can't hold it off for ever.
 */
export function createBurst({ wait, longest }: BurstTimes, work: () => void): Burst {
  let timer: ReturnType<typeof setTimeout> | undefined
  let [due, deadline] = [0, 0]
  let causes: readonly SyncCause[] = []

  const cancel = () => {
    clearTimeout(timer)
    timer = undefined
    causes = []
  }
  const run = () => {
    const held = causes
    cancel()
    runWithSyncCauses(held, work)
  }
  // Calls come by the hundred. They move the time that is due, and leave the timer alone.
  const runIfDue = () => {
    const left = due - performance.now()
    if (left >= 1) timer = setTimeout(runIfDue, left)
    else run()
  }
  return {
    call() {
      const now = performance.now()
      if (timer === undefined) deadline = now + longest
      due = Math.min(now + wait, deadline)
      causes = holdSyncCauses(causes)
      timer ??= setTimeout(runIfDue, due - now)
    },
    cancel,
  }
}
