import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { createI18n } from '@quorvel/core/i18n/create-i18n.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import english from '@quorvel/core/locales/en.ts'
import { expect, it } from 'vitest'
import { duplicateActivityLink, formatActivity, latestSquadHandoffRound, squadHandoffNote } from './format-activity.ts'

const t = createI18n('en', { en: english }).getFixedT('en', 'issues') as unknown as Lookup

const entry = (action: string, details: Record<string, unknown> = {}, fields = {}): TimelineEntry => ({
  type: 'activity',
  id: 'a',
  actor_type: 'member',
  actor_id: 'mira',
  created_at: '2026-01-01T00:00:00Z',
  action,
  details,
  ...fields,
})
const names: Record<string, string> = { 'agent:fern': 'Fern', 'member:ana': 'Ana' }
const resolveActorName = (type: string, id: string) => names[`${type}:${id}`] ?? ''
const words = { t, locale: 'en', resolveActorName }
const byAgent = { actor_type: 'agent', actor_id: 'fern' }

it.each([
  [entry('created'), 'created this issue'],
  [entry('created', {}, byAgent), 'created this issue on behalf of Mira'],
  [entry('status_changed', { from: 'todo', to: 'in_progress' }), 'moved this to In progress'],
  [entry('status_changed', { to: 'testing' }), 'moved this to testing'],
  [entry('status_changed', { to: 'done', source: 'pr_automation' }), 'moved this to Done by pull request'],
  [entry('priority_changed', { to: 'high' }), 'changed the priority from ? to High'],
  [entry('assignee_changed', { to_type: 'member', to_id: 'mira' }), 'took this issue'],
  [entry('assignee_changed', { to_type: 'agent', to_id: 'fern' }), 'assigned Fern'],
  [entry('assignee_changed', { to_type: 'agent', to_id: 'nobody' }), 'changed the assignee'],
  [entry('assignee_changed', { from_id: 'fern' }), 'removed the assignee'],
  [entry('due_date_changed', { to: '2026-11-14' }), 'set the due date to Nov 14'],
  [entry('due_date_changed'), 'removed the due date'],
  [
    entry('duplicate_unmarked', { reason: 'original_deleted', original_identifier: 'LRK-1' }),
    'removed the duplicate mark, as LRK-1 was deleted',
  ],
  [entry('task_failed', {}, { coalesced_count: 3 }), 'could not finish 3 runs'],
  [entry('squad_leader_evaluated', { outcome: 'no_action', reason: ' ' }), 'found nothing to do'],
  [entry('squad_handoff', { kind: 'human', to_type: 'member', to_id: 'ana' }), 'asked Ana to take over'],
  [entry('environment_controlled', { action: 'stop', name: 'web' }), 'stopped the environment web'],
  [entry('something_new'), 'something_new'],
])('tells of $action', (activity, text) => {
  expect(formatActivity(activity, { ...words, requesterName: 'Mira' })).toBe(text)
})

it('notes the rounds of a squad, until somebody else has the issue', () => {
  const handoff = (kind: string, round: unknown, created_at: string) =>
    entry('squad_handoff', { kind, round, to_type: 'agent', to_id: 'fern' }, { created_at })
  const second = handoff('member', '2', '2026-01-01T00:00:02Z')
  expect([1, '2'].map((round) => squadHandoffNote(entry('squad_handoff', { kind: 'member', round }), t))).toEqual([
    undefined,
    'Round 2',
  ])
  expect(squadHandoffNote(entry('squad_handoff', { kind: 'leader', reason: 'round_limit' }), t)).toBe('After 3 rounds')
  expect(latestSquadHandoffRound([second])).toEqual({ agentId: 'fern', round: 2 })
  expect(latestSquadHandoffRound([second, handoff('human', 4, '2026-01-01T00:00:03Z')])).toBeUndefined()
})

it('leads to the other issue of a duplicate, while there is one', () => {
  const original = { original_id: 'i', original_identifier: 'LRK-1' }
  expect(duplicateActivityLink(entry('duplicate_marked', original))).toEqual({ id: 'i', identifier: 'LRK-1' })
  expect(
    duplicateActivityLink(entry('duplicate_unmarked', { ...original, reason: 'original_deleted' })),
  ).toBeUndefined()
})
