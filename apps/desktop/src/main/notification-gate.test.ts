/*
 * Checks the two decisions that precede a notification: whether the item is new, and whether the
 * request has a valid shape. The calls to the gate depend on their order, since each accepted id
 * changes what it remembers.
 */
import { expect, it } from 'vitest'
import { NotificationGate, parseNativeNotificationPayload } from './notification-gate.ts'

it('lets an item through once, and never one that arrived before somebody’s eyes', () => {
  const gate = new NotificationGate(2)
  expect(gate.shouldShow(' a ', false)).toBe(true)
  expect(gate.shouldShow('a', false)).toBe(false)
  expect(gate.shouldShow('b', true)).toBe(false)
  expect(gate.shouldShow('b', false)).toBe(false)
  expect(gate.shouldShow(' ', false)).toBe(false)
  expect(gate.shouldShow('c', false)).toBe(true)
  // The gate has room for two ids. It stored b although b wasn't shown, so c was the third and
  // pushed out a.
  expect(gate.shouldShow('a', false), 'forgotten as the oldest of three').toBe(true)
})

/**
 * An empty slug and body are allowed, unlike an empty id or title. Each case below changes this
 * base.
 */
const notice = { slug: '', itemId: 'i', title: 't', body: '' }
it.each([
  { what: 'an issue', value: { ...notice, issueKey: 'ABC-1', more: 1 }, read: { ...notice, issueKey: 'ABC-1' } },
  {
    what: 'a chat reply',
    value: { ...notice, chatSessionId: 'c', issueKey: 5 },
    read: { ...notice, chatSessionId: 'c' },
  },
  { what: 'neither', value: notice, read: undefined },
  { what: 'a blank chat', value: { ...notice, chatSessionId: ' ', issueKey: 'ABC-1' }, read: undefined },
  { what: 'a blank title', value: { ...notice, issueKey: 'ABC-1', title: ' ' }, read: undefined },
  { what: 'a blank item', value: { ...notice, issueKey: 'ABC-1', itemId: '\n' }, read: undefined },
  { what: 'a long text', value: { ...notice, issueKey: 'ABC-1', body: 'x'.repeat(2001) }, read: undefined },
  { what: 'nothing', value: null, read: undefined },
])('reads a request about $what', ({ value, read }) => {
  expect(parseNativeNotificationPayload(value)).toEqual(read)
})
