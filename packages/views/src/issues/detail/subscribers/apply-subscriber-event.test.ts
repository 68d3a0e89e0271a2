import type { IssueSubscriber } from '@quorvel/core/types/issue.ts'
import { expect, it } from 'vitest'
import { withoutSubscriber, withSubscriber } from './apply-subscriber-event.ts'

const mira: IssueSubscriber = {
  issue_id: 'i',
  user_type: 'member',
  user_id: 'mira',
  reason: 'assignee',
  delivery: 'key_updates',
}
const event = (fields: Partial<IssueSubscriber> = {}) => ({ ...mira, delivery: undefined, ...fields })

it('follows who subscribes and leaves', () => {
  const held = [mira]
  expect(withSubscriber(held, event())).toBe(held)
  expect(withSubscriber(held, event({ reason: 'manual' }))).toEqual([event({ reason: 'manual' })])
  // An agent and a member can have the same id.
  expect(withSubscriber(held, event({ user_type: 'agent' }))).toHaveLength(2)
  expect(withoutSubscriber(held, event({ user_type: 'agent' }))).toBe(held)
  expect(withoutSubscriber(held, event())).toEqual([])
})
