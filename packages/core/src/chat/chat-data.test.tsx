import { InfiniteQueryObserver, QueryClientProvider, QueryObserver } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { refresh } from '../cache/entries.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { createQueryClient } from '../platform/query-client.ts'
import type { ChatCursor, ChatMessage, ChatSession } from '../types/chat.ts'
import type { TaskMessage } from '../types/task.ts'
import { upsertChatMessageToCaches } from './cache/message-cache.ts'
import { isTaskMessageTimelineHeld } from './cache/task-messages.ts'
import { chatMessagesPageOptions } from './chat-messages.ts'
import { sortChatSessions } from './chat-sessions.ts'
import { chatKeys } from './keys.ts'
import { prefetchChatSession } from './prefetch-chat-session.ts'
import { taskMessagesOptions, useTaskMessages } from './task-transcript.ts'

let cache: ReturnType<typeof createQueryClient>
beforeEach(() => void (cache = createQueryClient()))
afterEach(() => cache.clear())

const message = (number: number, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id: `m${number}`,
  chat_session_id: 's',
  role: 'user',
  content: '',
  created_at: new Date(number * 1000).toISOString(),
  ...more,
})
const messages = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => message(from + index))

describe('a paged conversation', () => {
  let stored: ChatMessage[]
  const read = vi.fn(async (_session: string, { limit, before }: { limit: number; before: ChatCursor | null }) => {
    const end = before ? stored.findIndex(({ id }) => id === before.id) : stored.length
    const page = stored.slice(Math.max(0, end - limit), end)
    const has_more = end > limit
    return { messages: page, limit, has_more, next_cursor: has_more ? page[0]! : null }
  })
  const options = chatMessagesPageOptions('s', 3)
  const pages = () =>
    cache.getQueryData(options.queryKey)?.pages.map((page) => page.messages.map(({ id }) => Number(id.slice(1))))
  const shows = (...expected: number[][]) => vi.waitFor(() => expect(pages()).toEqual(expected))
  const reread = async () => {
    read.mockClear()
    refresh(cache, options.queryKey)
    await vi.waitFor(() => expect(cache.isFetching()).toBe(0))
  }
  let observer: InfiniteQueryObserver<any, any, any, any, any>
  let stop: () => void

  beforeEach(async () => {
    useFakeApi({ listChatMessagesPage: read })
    stored = messages(1, 8)
    observer = new InfiniteQueryObserver(cache, options)
    stop = observer.subscribe(() => {})
    await shows([6, 7, 8])
    await observer.fetchNextPage()
    await shows([6, 7, 8], [3, 4, 5])
  })
  afterEach(() => stop())

  it('keeps its older rows when new messages are read', async () => {
    stored = messages(1, 10)
    await reread()
    await shows([6, 7, 8, 9, 10], [3, 4, 5])
    expect(read).toHaveBeenCalledTimes(1)
    await observer.fetchNextPage()
    await shows([6, 7, 8, 9, 10], [3, 4, 5], [1, 2])
    expect(observer.getCurrentResult().hasNextPage).toBe(false)
  })

  it('begins anew with the newest messages after a long absence', async () => {
    stored = messages(1, 15)
    await reread()
    expect(pages()).toEqual([
      [13, 14, 15],
      [10, 11, 12],
    ])
  })

  it('drops messages that the server has removed, and shows none twice', async () => {
    stored = messages(1, 6)
    await reread()
    expect(pages()).toEqual([[6], [3, 4, 5]])
  })

  it('keeps what an event added during a request', async () => {
    const response = await read('s', { limit: 3, before: null })
    let respond = (_page: typeof response) => {}
    read.mockImplementationOnce(() => new Promise((resolve) => (respond = resolve)))
    refresh(cache, options.queryKey)
    await vi.waitFor(() => expect(cache.isFetching()).toBe(1))
    upsertChatMessageToCaches(cache, 's', message(9))
    respond(response)
    await vi.waitFor(() => expect(cache.isFetching()).toBe(0))
    await shows([6, 7, 8, 9], [3, 4, 5])
  })
})

it('reads a chat ahead once, with the transcripts of its newest answers', async () => {
  const answer = (number: number, task_id?: string) => message(number, { role: 'assistant', task_id })
  const page = [answer(1, 'a'), answer(2, 'b'), answer(3, 'c'), message(4, { task_id: 'x' }), answer(5, 'd'), answer(6)]
  const api = {
    listChatMessagesPage: vi.fn(async () => ({ messages: page, limit: 50, has_more: false, next_cursor: null })),
    getPendingChatTask: vi.fn(async () => {
      throw new Error('away')
    }),
    listChatSessionWakeups: vi.fn(async () => []),
    listTaskMessages: vi.fn(async (_taskId: string) => []),
  }
  useFakeApi(api)
  cache.setDefaultOptions({ queries: { ...cache.getDefaultOptions().queries, retry: false } })
  await prefetchChatSession(cache, '')
  expect(api.listChatMessagesPage).not.toHaveBeenCalled()
  await prefetchChatSession(cache, 's')
  await prefetchChatSession(cache, 's')
  expect(api.listChatMessagesPage).toHaveBeenCalledTimes(1)
  expect(api.listTaskMessages.mock.calls).toEqual([['d'], ['c'], ['b']])
})

describe('the transcript of a run', () => {
  const line = (seq: number) => ({ task_id: 't', seq, type: 'text' }) as TaskMessage
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  )

  it('is read when it appears, and once more when the run ends', async () => {
    const listTaskMessages = vi.fn(async (_taskId: string) => [line(1)])
    useFakeApi({ listTaskMessages })
    cache.setQueryData(chatKeys.taskMessages('t'), [])
    let props: Parameters<typeof useTaskMessages> = [null, true]
    const { result, rerender } = await renderHook(() => useTaskMessages(...props).data, { wrapper })
    const reads = async (count: number, next?: typeof props) => {
      if (next) props = next
      await rerender()
      await vi.waitFor(() => expect(cache.isFetching()).toBe(0))
      expect(listTaskMessages).toHaveBeenCalledTimes(count)
    }
    await reads(0)
    await reads(1, ['t', true])
    await vi.waitFor(() => expect(result.current).toEqual([line(1)]))
    await reads(2, ['t', false])
    await reads(2, ['t', false, false])
    await reads(3, ['t', false, true])
  })

  it('keeps lines that came during the request, but none that the server has deleted', async () => {
    let respond = (_lines: TaskMessage[]) => {}
    useFakeApi({ listTaskMessages: () => new Promise<TaskMessage[]>((resolve) => (respond = resolve)) })
    const options = taskMessagesOptions('t')
    cache.setQueryData(options.queryKey, [line(1), line(2)])
    const reading = cache.fetchQuery({ ...options, staleTime: 0 })
    await vi.waitFor(() => expect(cache.isFetching()).toBe(1))
    cache.setQueryData(options.queryKey, [line(1), line(2), line(3)])
    respond([line(1)])
    expect(await reading).toEqual([line(1), line(3)])
  })

  it('is written for a screen that observes it without fetching', () => {
    expect(isTaskMessageTimelineHeld(cache, 't')).toBe(false)
    const stop = new QueryObserver(cache, { ...taskMessagesOptions('t'), enabled: false }).subscribe(() => {})
    expect(isTaskMessageTimelineHeld(cache, 't')).toBe(true)
    stop()
  })
})

it('sorts chats by their latest movement, pinned ones first', () => {
  const chat = (id: string, updated: number, more: Partial<ChatSession> = {}) =>
    ({ id, created_at: message(0).created_at, updated_at: message(updated).created_at, ...more }) as ChatSession
  const chats = [chat('old', 1), chat('b', 3), chat('a', 3), chat('pinned', 0, { pinned: true }), chat('told', 2)]
  chats[4]!.last_message = { role: 'user', content: '', created_at: message(9).created_at }
  expect(sortChatSessions(chats).map(({ id }) => id)).toEqual(['pinned', 'told', 'a', 'b', 'old'])
})
