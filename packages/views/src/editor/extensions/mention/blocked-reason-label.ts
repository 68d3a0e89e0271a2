import type { Lookup } from '@quorvel/core/lib/use-t.ts'

/** The known reasons why an agent or squad can't start. Newer servers can send others. */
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

/** The reason as a sentence. `t` must look up texts of the "issues" namespace. */
export const blockedReasonLabel = (reason: string | null | undefined, t: Lookup): string =>
  t(($) => $.comment[`trigger_blocked_${nameOf(reason)}`])

/** The reason in a few words, for a chip. */
export const blockedShortReasonLabel = (reason: string | null | undefined, t: Lookup): string =>
  t(($) => $.comment[`trigger_blocked_short_${nameOf(reason)}`])
