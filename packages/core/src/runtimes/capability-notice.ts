import { hasStatus } from '../api/api-error.ts'
import type { AgentRuntime } from '../types/runtime.ts'
import { isRuntimeUsableForUser } from './runtime-access.ts'

/** The id of a runtime whose capabilities can be requested, or null. */
export const askableRuntimeId = (runtime: AgentRuntime | undefined, userId: string | null): string | null =>
  runtime?.runtime_mode === 'local' && runtime.status === 'online' && isRuntimeUsableForUser(runtime, userId)
    ? runtime.id
    : null

/** Translation keys shared by the notices for skills and tool servers. */
export type CapabilityNotice =
  | 'runtime_missing'
  | 'runtime_forbidden'
  | 'runtime_offline'
  | 'runtime_discovering'
  | 'runtime_failed'
  | 'runtime_unsupported'
  | 'runtime_empty'

interface Listing {
  runtime: AgentRuntime | undefined
  userId: string | null
  /** Whether the first list is still loading. */
  isLoading: boolean
  error: Error | null
  isSupported: boolean | undefined
  isEmpty: boolean
}

/** Why a runtime's skills or tool servers can't be listed. Null if they can. */
export function capabilityNotice(listing: Listing): CapabilityNotice | null {
  const { runtime, userId, isLoading, error, isSupported, isEmpty } = listing
  if (!runtime) return 'runtime_missing'
  if (!isRuntimeUsableForUser(runtime, userId)) return 'runtime_forbidden'
  if (runtime.status !== 'online') return 'runtime_offline'
  if (isLoading) return 'runtime_discovering'
  if (error) return hasStatus(error, 403) ? 'runtime_forbidden' : 'runtime_failed'
  if (isSupported !== true) return 'runtime_unsupported'
  return isEmpty ? 'runtime_empty' : null
}
