import type { Lookup } from '@quorvel/core/lib/use-t.ts'

const namedOutcomes = ['ok', 'approved', 'pending', 'rate_limited', 'blocked', 'rejected']

/** `t` looks up texts of "issues". */
export const outcomeLabel = (outcome: string, t: Lookup): string =>
  t(($) => $.app_calls.outcome[namedOutcomes.includes(outcome) ? outcome : 'error'])
