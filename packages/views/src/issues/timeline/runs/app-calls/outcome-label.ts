import type { Lookup } from '@quorvel/core/lib/use-t.ts'

const namedOutcomes = ['ok', 'approved', 'pending', 'rate_limited', 'blocked', 'rejected']

/** Returns the label of a call's outcome. `t` must belong to the namespace "issues". */
export const outcomeLabel = (outcome: string, t: Lookup): string =>
  t(($) => $.app_calls.outcome[namedOutcomes.includes(outcome) ? outcome : 'error'])
