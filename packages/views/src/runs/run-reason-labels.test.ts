/*
 * Checks the wording of failures and cancellations against the real English texts. The tested
 * functions take the lookup as an argument, so a fixed translator is enough and nothing is
 * rendered.
 */
import { createI18n } from '@quorvel/core/i18n/create-i18n.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import english from '@quorvel/core/locales/en.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { expect, it } from 'vitest'
import {
  cancellationActorLabel,
  cancelReasonLabel,
  FAILURE_REASON_I18N_KEYS,
  failureReasonLabel,
} from './run-reason-labels.ts'

/**
 * Bound to the namespace "agents", where the tested functions look up their texts.
 */
const t = createI18n('en', { en: english }).getFixedT('en', 'agents') as unknown as Lookup

// A missing text would come back as its key, so no result may contain that key. The size makes
// adding or removing a reason show up here.
it('has a text for every reason', () => {
  for (const [reason, key] of FAILURE_REASON_I18N_KEYS) expect(failureReasonLabel(reason, t)).not.toContain(key)
  expect(FAILURE_REASON_I18N_KEYS.size).toBe(40)
})

// Only an unknown reason that starts with `agent_error.` gets the general text.
it.each([
  ['agent_error.context_overflow', 'Too much context for the model'],
  ['agent_error.from_the_future', 'The agent stopped with an error'],
  ['from_the_future', undefined],
  ['', undefined],
  [null, undefined],
])('words the reason %s as %s', (reason, text) => expect(failureReasonLabel(reason, t)).toBe(text))

const cancelled = (more: Partial<AgentTask>) => ({ status: 'cancelled', ...more }) as AgentTask
/**
 * The cast lets the cases also pass types other than "member".
 */
const by = (type: string, name?: string) => cancelled({ cancelled_by: { type: type as 'member', name } })

// Names are trimmed, so a blank one counts as missing. Only the system needs no name.
it.each([
  [by('member', ' Ana '), 'Cancelled by Ana'],
  [by('system'), 'Cancelled automatically'],
  [by('member', ' '), undefined],
  [by('agent'), undefined],
  [by('squad', 'Web'), undefined],
  [{ ...by('member', 'Ana'), status: 'failed' as const }, undefined],
  [cancelled({}), undefined],
])('names who cancelled %j: %s', (task, text) => expect(cancellationActorLabel(task, t)).toBe(text))

// A reason that just repeats the status gives no text.
it.each([
  [cancelled({ cancelled_by_comment_change: true }), 'Its comment was changed or deleted'],
  [cancelled({ failure_reason: 'runtime_offline' }), 'Runtime offline'],
  [cancelled({ failure_reason: 'user_cancelled' }), undefined],
  [{ status: 'completed', failure_reason: 'runtime_offline' } as AgentTask, undefined],
])('tells why %j was cancelled: %s', (task, text) => expect(cancelReasonLabel(task, t)).toBe(text))
