import { timeOf } from '../lib/time-of.ts'
import type { AgentRuntime } from '../types/runtime.ts'

export type RuntimeHealth = 'online' | 'recently_lost' | 'offline' | 'long_offline'

const MINUTE_MS = 60_000
const RECENTLY_LOST_MS = 5 * MINUTE_MS
/** After a week offline, a machine isn't expected to come back by itself. */
const LONG_OFFLINE_THRESHOLD_MS = 7 * 24 * 60 * MINUTE_MS

/** Derives a runtime's state from its status and last contact. `now` is in milliseconds. */
export function deriveRuntimeHealth(
  { status, last_seen_at }: Pick<AgentRuntime, 'status' | 'last_seen_at'>,
  now: number,
): RuntimeHealth {
  if (status === 'online') return 'online'
  const silence = now - timeOf(last_seen_at)
  if (silence < RECENTLY_LOST_MS) return 'recently_lost'
  return silence > LONG_OFFLINE_THRESHOLD_MS ? 'long_offline' : 'offline'
}

/** Whether the daemon would register the runtime again after it is deleted. */
export const isSelfHealingRuntime = ({
  runtime_mode,
  status,
}: Pick<AgentRuntime, 'runtime_mode' | 'status'>): boolean => runtime_mode === 'local' && status === 'online'
