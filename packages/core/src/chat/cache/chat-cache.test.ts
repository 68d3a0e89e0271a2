/*
 * Checks how chat events and sent messages change the query cache, and how the record of pending
 * tasks moves between its states. The cache tests run against a real QueryClient that is rebuilt
 * before each test with one session in two forms, a flat list and pages, which must stay in step.
 * The tests of the queue, of hidden messages and of transcript lines call pure functions and
 * compare the records or lists that they return.
 */
import { QueryClient, type InfiniteData } from '@tanstack/react-query'
import { beforeEach, describe, expect, it } from 'vitest'
import type { ChatMessage, ChatMessagesPage, PendingChatTask } from '../../types/chat.ts'
import type { TaskMessage } from '../../types/task.ts'
import { chatKeys } from '../keys.ts'
import { applyChatCancelFinalizedToCache, applyChatDoneToCache, applyChatQuickActionsToCache } from './appliers.ts'
import { upsertChatMessageToCaches } from './message-cache.ts'
import {
  enqueuePendingChatTask,
  hideQueuedChatMessages,
  prioritizePendingChatTask,
  promotePendingChatTask,
  removePendingChatTask,
} from './pending-task.ts'
import { mergeTaskMessages } from './task-messages.ts'

const S = 's1'
/**
 * The content repeats the id, so a test can recognise a message by its id alone.
 */
const message = (id: string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  chat_session_id: S,
  role: 'user',
  content: id,
  created_at: '2026-01-01',
  ...more,
})
const pageOf = (...messages: ChatMessage[]): ChatMessagesPage => ({
  messages,
  limit: 50,
  has_more: false,
  next_cursor: null,
})

let cache: QueryClient
const flat = () => cache.getQueryData<ChatMessage[]>(chatKeys.messages(S))
const pages = () => cache.getQueryData<InfiniteData<ChatMessagesPage>>(chatKeys.messagesPage(S))?.pages
/**
 * Reduces both caches to ids. A cache without an entry gives undefined, which `toEqual` treats
 * like a missing field.
 */
const ids = () => ({
  flat: flat()?.map(({ id }) => id),
  pages: pages()?.map((page) => page.messages.map(({ id }) => id)),
})

beforeEach(() => {
  cache = new QueryClient()
  // The list runs from old to new, while the pages start with the newest, so the same two messages
  // appear in opposite order.
  cache.setQueryData(chatKeys.messages(S), [message('old'), message('new')])
  cache.setQueryData(chatKeys.messagesPage(S), {
    pages: [pageOf(message('new')), pageOf(message('old'))],
    pageParams: [],
  })
})

describe('a settled message', () => {
  it('keeps all its fields, whichever copy comes first', () => {
    const sent = message('m', { attachments: [], elapsed_ms: null })
    const event = message('m', { task_id: 't', elapsed_ms: 7 })
    // Both orders of arrival are tried, because the send's response and the event can overtake
    // each other.
    for (const copies of [
      [sent, event],
      [event, sent],
    ]) {
      // Empties the cache, so that the first copy seeds both entries and the second is merged into
      // them.
      cache.removeQueries()
      for (const copy of copies) upsertChatMessageToCaches(cache, S, copy, { seedIfMissing: true })
      // The first copy wins where both have a value, and null counts as one. With `sent` first,
      // `elapsed_ms` stays null; with `event` first, it stays 7.
      const whole = { ...sent, ...event, elapsed_ms: copies[0]?.elapsed_ms }
      expect([flat(), pages()?.[0]?.messages]).toEqual([[whole], [whole]])
    }
  })

  it('joins the newest page, and seeds nothing unasked', () => {
    const [, older] = pages() ?? []
    upsertChatMessageToCaches(cache, S, message('m'))
    expect(ids()).toEqual({ flat: ['old', 'new', 'm'], pages: [['new', 'm'], ['old']] })
    // The older page must remain the same object, since nothing in it changed.
    expect(pages()?.[1]).toBe(older)
    cache.removeQueries()
    upsertChatMessageToCaches(cache, S, message('m'))
    expect(ids()).toEqual({})
  })
})

/**
 * The empty date can't be parsed, so tasks made here are ordered by their ids whenever a queue is
 * sorted.
 */
const queued = (task_id: string) => ({ task_id, status: 'queued', created_at: '' })
const pending = (task_id: string, status: string, ...queue: string[]): PendingChatTask => ({
  task_id,
  status,
  created_at: '',
  supports_queue: true,
  queued_tasks: queue.map(queued),
})
/**
 * Flattens a record to the head's id, the head's status and the queued ids. A record without a
 * head therefore starts with two undefined values.
 */
const shapeOf = ({ task_id, status, queued_tasks = [] }: PendingChatTask) => [
  task_id,
  status,
  ...queued_tasks.map((task) => task.task_id),
]

// A head that was still queued goes back to the front of the queue when another task overtakes it,
// but a running head is dropped as finished. Removing the head moves the next task up with its own
// status, so "b" becomes a head that is "queued". An unknown id changes nothing, and removing the
// last task leaves an empty record.
it.each([
  { from: pending('a', 'queued', 'b', 'c'), promote: 'b', to: ['b', 'running', 'a', 'c'] },
  { from: pending('a', 'running', 'b', 'c'), promote: 'b', to: ['b', 'running', 'c'] },
  { from: pending('a', 'queued', 'b'), promote: 'a', to: ['a', 'running', 'b'] },
  { from: pending('a', 'running'), promote: 'x', to: ['a', 'running'] },
  { from: undefined, promote: 'x', to: [undefined, undefined] },
  { from: pending('a', 'running', 'b', 'c'), remove: 'a', to: ['b', 'queued', 'c'] },
  { from: pending('a', 'running', 'b', 'c'), remove: 'b', to: ['a', 'running', 'c'] },
  { from: pending('a', 'running'), remove: 'a', to: [undefined, undefined] },
])('moves the queue of waiting messages: $promote $remove', ({ from, promote, remove, to }) => {
  // A row sets either `promote` or `remove`, and that decides which function runs.
  const next = promote ? promotePendingChatTask(from, promote, 'running') : removePendingChatTask(from, remove ?? '')
  expect(shapeOf(next)).toEqual(to)
})

const task = (task_id: string, created_at = '', more = {}) => ({ task_id, status: 'queued', created_at, ...more })
// Where `isQueued` is left out, the function works it out itself: a message waits only if a
// different task is already the head. An explicit true queues it even without a head, and an
// explicit false replaces the head and empties the queue.
it.each([
  { to: 'nothing', from: undefined, added: task('a'), shape: ['a', 'queued'] },
  {
    to: 'a queue without a head',
    from: undefined,
    added: task('a'),
    isQueued: true,
    shape: [undefined, undefined, 'a'],
  },
  { to: 'a running head', from: pending('a', 'running', 'c'), added: task('b'), shape: ['a', 'running', 'b', 'c'] },
  {
    to: 'a head that it replaces',
    from: pending('a', 'running', 'c'),
    added: task('b'),
    isQueued: false,
    shape: ['b', 'queued'],
  },
  { to: 'itself', from: pending('a', 'running', 'c'), added: task('a'), shape: ['a', 'running', 'c'] },
])('adds an accepted message to $to', ({ from, added, isQueued, shape }) =>
  expect(shapeOf(enqueuePendingChatTask(from, added, isQueued))).toEqual(shape),
)

it('queues messages by time, and keeps the text and time that it knows', () => {
  // With its offset, `early` is 08:00 UTC and so comes before `late` at 08:30, although it sorts
  // after it as text. The queue must therefore compare parsed times.
  const [early, late] = ['2026-01-01T09:00:00+01:00', '2026-01-01T08:30:00Z']
  const head = { ...pending('a', 'running'), created_at: early }
  const queue = [task('c', late), task('b', early, { message_id: 'm' }), task('b', early)]
  const full = queue.reduce((record, added) => enqueuePendingChatTask(record, added), head as PendingChatTask)
  // "b" was added twice, and the entry with a message id survives the later one without it.
  expect(full.queued_tasks).toEqual([queue[1], queue[0]])
  // Adding the head again doesn't replace the time that it already has.
  expect(enqueuePendingChatTask(full, task('a', late)).created_at).toBe(early)
})

it('moves a queued message to the front, and changes no record for nothing', () => {
  const record = pending('a', 'running', 'b', 'c')
  expect(shapeOf(prioritizePendingChatTask(record, 'c'))).toEqual(['a', 'running', 'c', 'b'])
  // The checks with `toBe` demand the same object, because a new one would rerender components for
  // no change.
  expect(prioritizePendingChatTask(record, 'x')).toBe(record)
  expect(promotePendingChatTask(record, 'a', 'running')).toBe(record)
  expect(removePendingChatTask(record, 'x')).toBe(record)
})

it('hides a message from the conversation while its task is queued', () => {
  const list = [message('a', { task_id: 't' }), message('b', { task_id: 'u' }), message('c')]
  const waiting = {
    task_id: 'h',
    queued_tasks: [task('t', '', { message_id: 'a' }), task('x', '', { message_id: 'b' })],
  }
  // Only "a" is hidden, because both its message id and its task match a queued entry. "b" belongs
  // to task "u" but is queued under "x", so it stays, and "c" has no task at all.
  expect(hideQueuedChatMessages(list, waiting)).toEqual(list.slice(1))
  // A queued task without a message id hides nothing, and the list itself is returned.
  expect(hideQueuedChatMessages(list, pending('h', 'running', 't'))).toBe(list)
})

it('tells why a run waits only while it waits', () => {
  // The skipped argument is the creation time, and the reason comes after it.
  const waiting = promotePendingChatTask(pending('a', 'queued'), 'a', 'waiting_local_directory', undefined, 'no folder')
  expect(waiting.wait_reason).toBe('no folder')
  expect(promotePendingChatTask(waiting, 'a', 'running').wait_reason).toBeUndefined()
})

describe('events of a chat', () => {
  const marker = () => cache.getQueryData(chatKeys.quickActionsPending(S))
  const actions = [{ label: 'Go', prompt: 'go' }]

  it('a finished reply is shown, and its suggestions are awaited until they come', async () => {
    // The reply's task is the head and nothing is queued behind it, so finishing it must leave an
    // empty record.
    cache.setQueryData(chatKeys.pendingTask(S), pending('t', 'running'))
    applyChatDoneToCache(cache, {
      chat_session_id: S,
      task_id: 't',
      message_id: 'r',
      content: 'Yes',
      quick_actions_pending: true,
    })
    expect(flat()?.at(-1)).toMatchObject({ id: 'r', role: 'assistant', content: 'Yes', message_kind: 'message' })
    expect(cache.getQueryData(chatKeys.pendingTask(S))).toEqual({})
    // Suggestions for another message must not end the wait for this reply.
    await applyChatQuickActionsToCache(cache, { chat_session_id: S, message_id: 'other' })
    expect(marker()).toMatchObject({ message_id: 'r', task_id: 't' })
    // Suggestions and a failure can arrive in one event. The suggestions are then stored in both
    // caches, the marker is cleared and the failure is recorded as well.
    await applyChatQuickActionsToCache(cache, {
      chat_session_id: S,
      message_id: 'r',
      quick_actions: actions,
      failed: true,
    })
    expect(marker()).toBeNull()
    expect([flat()?.at(-1)?.quick_actions, pages()?.[0]?.messages.at(-1)?.quick_actions]).toEqual([actions, actions])
    expect(cache.getQueryData(chatKeys.quickActionsFailure(S))).toMatchObject({ message_id: 'r' })
  })

  it('suggestions outlive an older answer that was still on its way', async () => {
    // Holds the resolver of the running request, so that the test decides when the old answer
    // arrives.
    let answer = (_messages: ChatMessage[]) => {}
    const read = () => new Promise<ChatMessage[]>((resolve) => (answer = resolve))
    // The request is still open when the suggestions come. Cancelling it can reject this promise,
    // and the empty handler keeps that from failing the test.
    void cache.fetchQuery({ queryKey: chatKeys.messages(S), queryFn: read, staleTime: 0 }).catch(() => {})
    await applyChatQuickActionsToCache(cache, { chat_session_id: S, message_id: 'new', quick_actions: actions })
    answer([message('new')])
    // Lets the late answer's promise callbacks run first. Without this wait, the check could pass
    // before the old answer had a chance to overwrite the suggestions.
    await new Promise((resolve) => setTimeout(resolve))
    expect(flat()?.find(({ id }) => id === 'new')?.quick_actions).toEqual(actions)
  })

  it.each([
    { initiator: 'ann', isStale: true },
    { initiator: 'bob', isStale: false },
    { initiator: undefined, isStale: false },
  ])('a message that $initiator took back returns to its own composer only', ({ initiator, isStale }) => {
    // The entry has to exist, or there would be no state to mark as invalidated.
    cache.setQueryData(chatKeys.draftRestores(S), {})
    const event = { chat_session_id: S, task_id: 't', message_id: 'new', initiator_user_id: initiator }
    applyChatCancelFinalizedToCache(cache, { ...event, outcome: 'restored' }, 'ann')
    // The message leaves both caches for every initiator, and the page that held it stays in
    // place, now empty.
    expect(ids()).toEqual({ flat: ['old'], pages: [[], ['old']] })
    // Only a match between the initiator and the current user refreshes the drafts. An event
    // without an initiator doesn't count as a match.
    expect(cache.getQueryState(chatKeys.draftRestores(S))?.isInvalidated).toBe(isStale)
  })
})

it('puts transcript lines in their place', () => {
  const lines = (...numbers: number[]) => numbers.map((seq) => ({ seq }) as TaskMessage)
  expect(mergeTaskMessages(lines(1, 2), lines(3, 4))).toEqual(lines(1, 2, 3, 4))
  // The second batch overlaps the first and is out of order: 4 must appear once, and 2 and 3 must
  // go in before it.
  expect(mergeTaskMessages(lines(1, 4), lines(4, 2, 3))).toEqual(lines(1, 2, 3, 4))
})
