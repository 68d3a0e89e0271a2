import { holdSyncCauses, runWithSyncCauses, type SyncCause } from './observer.ts'

/** Delays in milliseconds, see `createBurst`. If both are equal, work runs at fixed intervals. */
export interface BurstTimes {
  wait: number
  longest: number
}

export interface Burst {
  call: () => void
  cancel: () => void
}

/**
 * Merges many calls into one. The work runs `wait` after the last call, but at most `longest` after the first, so that
 * a constant stream of events can't delay it forever.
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
  // There can be hundreds of calls, so they only update the due time and don't restart the timer.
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
