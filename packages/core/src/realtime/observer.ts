import type { RealtimeMessage } from './ws-client.ts'

/** What set off some work on the cache, as the observer named it. */
export type SyncCause = string | number | object

/** Watches the events of the page and learns which cache work each of them led to. */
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

/** The causes of what runs now. */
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

/** For work that waits: what it stood for already, and what runs now. */
export const holdSyncCauses = (held: readonly SyncCause[] = []): readonly SyncCause[] =>
  causes.length === 0 ? held : [...new Set([...held, ...causes])]

type Replay = (frame: RealtimeMessage) => void
let replayTarget: Replay | undefined

/** Runs a frame through the synchronisation once more, and through no screen. */
export function replayFrame(frame: RealtimeMessage): void {
  runWithSyncCauses(observer ? [observer.onEvent(frame, true)] : [], () => replayTarget?.(frame))
}

/** Answers the withdrawal. */
export function offerReplayTarget(replay: Replay): () => void {
  replayTarget = replay
  return () => {
    if (replayTarget === replay) replayTarget = undefined
  }
}
