import type { RealtimeMessage } from './ws-client.ts'

/** Identifies the event that caused cache work. The observer chooses the value. */
export type SyncCause = string | number | object

/** Observes realtime events, and the cache work that each of them causes. */
export interface RealtimeObserver {
  onEvent(frame: RealtimeMessage, isReplay: boolean): SyncCause
  onReconnect(): SyncCause
}

let observer: RealtimeObserver | undefined
let causes: readonly SyncCause[] = []

export const getRealtimeObserver = (): RealtimeObserver | undefined => observer

export function setRealtimeObserver(next: RealtimeObserver | undefined): void {
  observer = next
}

/** The causes of the currently running work. */
export const currentSyncCauses = (): readonly SyncCause[] => causes

export function runWithSyncCauses<Result>(during: readonly SyncCause[], work: () => Result): Result {
  const before = causes
  causes = during
  try {
    return work()
  } finally {
    causes = before
  }
}

/** The causes to store for deferred work: those stored before, and the current ones. */
export const holdSyncCauses = (held: readonly SyncCause[] = []): readonly SyncCause[] =>
  causes.length === 0 ? held : [...new Set([...held, ...causes])]

type Replay = (frame: RealtimeMessage) => void
let replayTarget: Replay | undefined

/** Processes an event again, but only in the cache and not in components. */
export function replayFrame(frame: RealtimeMessage): void {
  runWithSyncCauses(observer ? [observer.onEvent(frame, true)] : [], () => replayTarget?.(frame))
}

/** Sets the function that replays events. Returns a function that removes it. */
export function offerReplayTarget(replay: Replay): () => void {
  replayTarget = replay
  return () => {
    if (replayTarget === replay) replayTarget = undefined
  }
}
