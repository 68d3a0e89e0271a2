import type { Lookup } from '@quorvel/core/lib/use-t.ts'

const namedOutcomes = ['ok', 'approved', 'pending', 'rate_limited', 'blocked', 'rejected']

/** How a call of another app has ended, in words. `t` looks up texts of "issues". */
export const outcomeLabel = (outcome: string, t: Lookup): string =>
  t(($) => $.app_calls.outcome[namedOutcomes.includes(outcome) ? outcome : 'error'])
