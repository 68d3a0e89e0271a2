/*
 * Checks which chats get a chip in the bottom bar, how the history is grouped by day, and which
 * chats are read ahead beside the open one. The cases compare ids in order, so they cover sorting
 * as well as selection.
 */
import { chatActivity } from '@quorvel/core/chat/chat-sessions.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { describe, expect, it } from 'vitest'
import { groupChatHistory, selectChatBarSessions } from './select-chat-bar-sessions.ts'
import { pickAdjacentChatSessions } from './use-chat-session-prefetch.ts'

const chat = (id: string, day: number, more: Partial<ChatSession> = {}): ChatSession => ({
  id,
  agent_id: 'bot',
  title: id,
  created_at: `2026-03-${String(day).padStart(2, '0')}T12:00:00Z`,
  ...more,
})

describe('the chips of the bottom bar', () => {
  // `a` is kept, `b` is unread and `d` is running. `c` has no reason to appear, and `gone` is
  // archived, which rules it out even when it is open.
  const sessions = [
    chat('a', 1),
    chat('b', 2, { has_unread: true }),
    chat('c', 3),
    chat('d', 4),
    chat('gone', 5, { status: 'archived', has_unread: true }),
  ]
  // A closed chip stays hidden while the stored activity equals the chat's current one, so the
  // value `earlier` brings `b` back.
  const closedB = { b: chatActivity(sessions[1]!) }
  // By creation date the order is d, b, a. An open `a` at index 2 doesn't fit in a room of 2, so
  // it moves to the front and `b` overflows. Room 0 still shows one chip.
  it.each([
    { when: 'nothing is open', visible: ['d', 'b'], overflow: ['a'] },
    { when: 'the open chat has no room', open: 'a', visible: ['a', 'd'], overflow: ['b'] },
    { when: 'a chip was closed', dismissed: closedB, visible: ['d', 'a'], overflow: [] },
    { when: 'the closed one is opened', dismissed: closedB, open: 'b', visible: ['d', 'b'], overflow: ['a'] },
    { when: 'the closed one has moved', dismissed: { b: 'earlier' }, visible: ['d', 'b'], overflow: ['a'] },
    { when: 'there is no room at all', room: 0, visible: ['d'], overflow: ['b', 'a'] },
    { when: 'the open chat is archived', open: 'gone', visible: ['d', 'b'], overflow: ['a'] },
  ])('are $visible when $when', ({ open = null, dismissed = {}, room = 2, visible, overflow }) => {
    const selected = selectChatBarSessions({
      sessions,
      runningSessionIds: new Set(['d']),
      openSessionId: open,
      kept: ['a'],
      dismissed,
      maxVisible: room,
    })
    const ids = (items: typeof selected.visible) => items.map(({ session }) => session.id)
    expect([ids(selected.visible), ids(selected.overflow)]).toEqual([visible, overflow])
  })
})

it('groups the history by day, the latest activity first', () => {
  // Month 2 is March. The week group starts on 13 March at local midnight, so `old` on the 12th
  // misses it, while `early`, at exactly midnight on the 20th, counts as today.
  const now = new Date(2026, 2, 20, 15)
  const at = (id: string, ...time: [number, number, number, number?]) =>
    chat(id, 1, { created_at: new Date(...time).toISOString() })
  const sessions = [
    at('old', 2026, 2, 12),
    at('early', 2026, 2, 20, 0),
    at('week', 2026, 2, 14),
    at('now', 2026, 2, 20, 14),
  ]
  const groups = groupChatHistory(sessions, now).map(({ group, sessions: members }) => [
    group,
    ...members.map(({ id }) => id),
  ])
  expect(groups).toEqual([
    ['today', 'now', 'early'],
    ['week', 'week'],
    ['older', 'old'],
  ])
})

// From newest to oldest, the active chats are d, c, b, a. Beside `c`, the older `b` is expected
// first, then the newer `d`, then `a`. Archived chats are only paired with each other.
it.each([
  { open: 'c', warms: ['b', 'd', 'a'] },
  { open: 'd', warms: ['c', 'b'] },
  { open: 'a', warms: ['b'] },
  { open: 'x', warms: ['y'] },
  { open: null, warms: ['d', 'c'] },
  { open: 'unknown', warms: ['d', 'c'] },
])('reads $warms ahead beside $open', ({ open, warms }) => {
  const archived = { status: 'archived' }
  const sessions = [
    chat('a', 1),
    chat('b', 2),
    chat('c', 3),
    chat('d', 4),
    chat('x', 6, archived),
    chat('y', 5, archived),
  ]
  expect(pickAdjacentChatSessions(sessions, open).map(({ id }) => id)).toEqual(warms)
})
