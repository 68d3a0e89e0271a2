import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { expect, it } from 'vitest'
import { findQuickActionTemplateToken, quickActionInput, sortQuickActions, toFormState } from './quick-action-rules.ts'

const action = (name: string, use_count: number, status = 'active') => ({ name, use_count, status }) as QuickAction

it('lists archived actions last, however often they were used', () =>
  expect(
    sortQuickActions([action('Old', 50, 'archived'), action('New', 0), action('B', 3), action('A', 3)]).map(
      ({ name }) => name,
    ),
  ).toEqual(['A', 'B', 'New', 'Old']))

it('sends no kind of target without a target, and texts as typed', () =>
  expect(quickActionInput({ ...toFormState(undefined), name: ' Look ', prompt: ' Do it ' })).toEqual({
    name: ' Look ',
    description: '',
    prompt: ' Do it ',
    visibility: 'private',
    assignee_type: '',
    assignee_id: '',
  }))

it.each([
  ['Look at {{issue.title}} and {{ more }}', '{{issue.title}}'],
  ['An object like { a: {} } is fine', undefined],
])('finds placeholders in “%s”', (prompt, token) => expect(findQuickActionTemplateToken(prompt)).toBe(token))
