import { buildIssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Issue, IssueStatus } from '@quorvel/core/types/issue.ts'
import { expect, it } from 'vitest'
import { batchRunConfirmIntent, runConfirmIntent } from './run-confirm-intent.ts'

const custom = (key: string, category: IssueStatus['category']): IssueStatus => ({
  id: key,
  key,
  name: key,
  category,
  is_system: false,
  position: 1,
})
/**
 * "shipped" shows that a custom status in the category "done" starts nobody, just like the
 * built-in one. "lost" and "new_one" are left out on purpose of the rows' meaning: they are
 * unknown.
 */
const catalog = buildIssueStatusCatalog([custom('shaping', 'unstarted'), custom('shipped', 'done')])
const rules = { ...catalog, takesWork: (_type: string, id: string | null | undefined) => id !== 'archived' }
const toAgent = { assignee_type: 'agent', assignee_id: 'otis' } as const
const toPerson = { assignee_type: 'member', assignee_id: 'mira' } as const

// Each row names the issue's fields, the change and the expected mode, where null means that
// nothing is asked.
it.each<[string, Partial<Issue>, Parameters<typeof runConfirmIntent>[1], 'assign' | 'promote' | null]>([
  ['an issue gets an agent', {}, toAgent, 'assign'],
  ['it had that agent before', toAgent, { ...toAgent, status: 'done' }, 'assign'],
  ['it gets an agent in the backlog', { status: 'backlog' }, toAgent, null],
  ['it gets a person', {}, toPerson, null],
  ['nobody is named', {}, { assignee_type: 'agent', assignee_id: null }, null],
  ['an agent’s issue leaves the backlog', { status: 'backlog', ...toAgent }, { status: 'todo' }, 'promote'],
  ['it leaves for a status that nobody knows', { status: 'backlog', ...toAgent }, { status: 'new_one' }, 'promote'],
  [
    'its agent is archived',
    { status: 'backlog', assignee_type: 'agent', assignee_id: 'archived' },
    { status: 'todo' },
    null,
  ],
  ['it leaves to be done', { status: 'backlog', ...toAgent }, { status: 'shipped' }, null],
  ['a person’s issue leaves the backlog', { status: 'backlog', ...toPerson }, { status: 'todo' }, null],
  ['an agent’s issue moves on', { status: 'shaping', ...toAgent }, { status: 'in_progress' }, null],
  ['it comes from a status that nobody knows', { status: 'lost', ...toAgent }, { status: 'todo' }, 'promote'],
  ['it goes back to the backlog', { status: 'lost', ...toAgent }, { status: 'backlog' }, null],
])('when %s', (_when, issue, updates, mode) => {
  const intent = runConfirmIntent(makeIssue({ id: 'one', status: 'todo', ...issue }), updates, rules)
  const asked = mode && { mode, issueIds: ['one'], assigneeType: 'agent', assigneeId: 'otis' }
  // The intent is wrapped in an object because it can be null, which `toMatchObject` doesn't
  // accept by itself.
  expect({ intent }).toMatchObject({ intent: asked })
})

it.each([
  { change: { assignee_type: 'agent', assignee_id: 'fern' }, statuses: ['backlog', 'todo'], asks: true },
  { change: { status: 'in_progress' }, statuses: ['todo', 'backlog'], asks: true },
  { change: { status: 'in_progress' }, statuses: ['todo', 'todo'], asks: false },
  { change: { assignee_type: 'squad', assignee_id: 'night' }, statuses: ['backlog', 'backlog'], asks: false },
  { change: { assignee_type: 'member', assignee_id: 'mira' }, statuses: ['todo', 'todo'], asks: false },
  { change: { assignee_type: null, assignee_id: null }, statuses: ['todo', 'todo'], asks: false },
] as const)('for several issues in $statuses, $change asks: $asks', ({ change, statuses, asks }) => {
  // All issues already belong to "otis", so a change of status alone can start work. The ids are
  // the positions, "0" and "1".
  const intent = batchRunConfirmIntent(
    statuses.map((status, at) => makeIssue({ id: `${at}`, status, ...toAgent })),
    change,
    rules,
  )
  // One issue that starts an agent is enough, and the intent then names both. In the first row,
  // "0" stays parked in the backlog and only "1" would start, yet the result is "0" and "1".
  expect(intent?.issueIds ?? null).toEqual(asks ? ['0', '1'] : null)
})
