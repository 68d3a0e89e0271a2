/*
 * Tests two helpers on plain data: which fields a new sub-issue takes over from its parent, and
 * when a user is due to be asked whether they like the app. The time is passed in as a fixed
 * value, so the results don't depend on the clock.
 */
import { expect, it } from 'vitest'
import type { Property } from '../api/endpoints/catalog.ts'
import type { User } from '../types/user.ts'
import { starPromptDue } from './star-prompt-due.ts'
import { copyParentIssueFields, subIssueCreateDefaults } from './sub-issue-defaults.ts'
import { makeIssue } from './testing/fake-api.ts'

it('copies the chosen fields that the parent has, as values of its own', () => {
  const parent = makeIssue({
    id: 'p',
    assignee_type: 'agent',
    due_date: '2026-12-24',
    labels: [{ id: 'bug', name: 'Bug', color: '#ff0000' }],
    properties: { teams: ['red'], size: null, gone: 'x' },
  })
  const property = (id: string, archived = false) => ({ id, archived }) as Property
  const catalog = [property('teams'), property('size'), property('gone', true)]
  const copied = copyParentIssueFields(
    parent,
    ['labels', 'start_date', 'due_date', 'property:teams', 'property:size', 'property:gone'],
    catalog,
  )
  // `size` is null and `gone` is archived in the catalog, so neither is copied. The assignee
  // wasn't among the chosen fields.
  expect(copied).toEqual({ label_ids: ['bug'], due_date: '2026-12-24', properties: { teams: ['red'] } })
  // With a shared array, editing the list of the new issue would also change the parent's.
  expect(copied.properties?.['teams']).not.toBe(parent.properties?.['teams'])
  expect(subIssueCreateDefaults(parent)).not.toHaveProperty('assignee_type')
})

/**
 * Months count from 0, so 11 is December.
 */
const now = Date.UTC(2026, 11, 24)
const daysAgo = (days: number) => new Date(now - days * 24 * 60 * 60 * 1000).toISOString()
// Each row changes a user who is due. The limits are inclusive: exactly 3 days after creation and
// exactly 30 days after the last time are enough, while 2.99 and 29 days are not.
it.each<[string, Partial<User>, boolean]>([
  ['three days after the first one', {}, true],
  ['before that', { created_at: daysAgo(2.99) }, false],
  ['when nobody knows since when they are here', { created_at: 'once' }, false],
  ['twenty-nine days after the last time', { star_prompt_last_shown_at: daysAgo(29) }, false],
  ['thirty days after it', { star_prompt_last_shown_at: daysAgo(30) }, true],
  ['a third time', { star_prompt_shown_count: 2 }, false],
  ['when they have said yes', { star_prompt_starred_at: daysAgo(60) }, false],
  ['where nobody counts', { star_prompt_shown_count: undefined }, false],
])('asks somebody whether they like it %s: %j → %s', (_when, more, isDue) => {
  // `more` comes last so that a row can replace a default, even with undefined, as the last row
  // does with the count.
  const user = { id: 'u', email: '', name: '', created_at: daysAgo(3), star_prompt_shown_count: 1, ...more }
  expect(starPromptDue(user, now)).toBe(isDue)
})
