/*
 * Checks that both label functions have a distinct text for each known reason and one generic text
 * for everything else.
 */
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import english from '@quorvel/core/locales/en/issues/trigger-blocked.json' with { type: 'json' }
import { expect, it } from 'vitest'
import { BLOCKED_REASONS, blockedReasonLabel, blockedShortReasonLabel } from './blocked-reason-label.ts'

const t: Lookup = (key) => (key as ($: unknown) => string)(english)

it.each([blockedReasonLabel, blockedShortReasonLabel])('has words of its own for each reason (%o)', (label) => {
  const generic = label('other', t)
  expect([label('', t), label(null, t), label(undefined, t)]).toEqual([generic, generic, generic])
  const words = [generic, ...BLOCKED_REASONS.map((reason) => label(reason, t))]
  // Seven reasons and the generic text make 8. Missing or repeated texts lower the count.
  expect(new Set(words.filter(Boolean)).size).toBe(8)
})
