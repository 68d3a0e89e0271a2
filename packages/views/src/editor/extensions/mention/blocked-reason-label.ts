import type { Lookup } from '@quorvel/core/lib/use-t.ts'

/** Why an agent or squad can't start. Servers may know further reasons. */
export const BLOCKED_REASONS = [
  'invocation_not_allowed',
  'target_unavailable',
  'runtime_offline',
  'runtime_unusable',
  'runtime_profile_missing',
  'agent_runtime_required',
  'runtime_access_denied',
] as const

const known: ReadonlySet<unknown> = new Set(BLOCKED_REASONS)
const nameOf = (reason: string | null | undefined) => (known.has(reason) ? reason : 'generic')

/** A sentence. `t` looks up texts of "issues". */
export const blockedReasonLabel = (reason: string | null | undefined, t: Lookup): string =>
  t(($) => $.comment[`trigger_blocked_${nameOf(reason)}`])

/** A few words, for a chip. */
export const blockedShortReasonLabel = (reason: string | null | undefined, t: Lookup): string =>
  t(($) => $.comment[`trigger_blocked_short_${nameOf(reason)}`])
