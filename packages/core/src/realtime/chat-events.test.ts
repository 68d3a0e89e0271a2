import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { DRAFT_NEW_SESSION, useChatDraftStore } from '../chat/chat-draft-store.ts'
import { createChatStore, registerChatStore } from '../chat/chat-store.ts'
import { chatKeys } from '../chat/keys.ts'
import { defaultStorage } from '../platform/storage.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { PendingChatTask } from '../types/chat.ts'
import type { TaskMessage } from '../types/task.ts'
import { attachRealtimeSync } from './sync.ts'
import { TASK_MESSAGE_FLUSH_MS } from './transcript-events.ts'
import { WSClient } from './ws-client.ts'

vi.mock(import('../logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

let cache: QueryClient
let client: WSClient
let stops: (() => void)[]
const send = (type: string, payload: object) => client.dispatch({ type, payload })

beforeEach(() => {
  vi.useFakeTimers()
  cache = new QueryClient()
  client = new WSClient('ws://localhost/ws')
  client.setAuth(null, 'acme')
  setCurrentWorkspace('acme', 'w1')
  stops = [attachRealtimeSync(client, { cache })]
})
afterEach(() => {
  for (const stop of stops) stop()
  cache.clear()
  vi.useRealTimers()
})

it.each([
  { type: 'task:dispatch', task: 'b', head: 'b', messages: true, sessions: false },
  { type: 'task:waiting_local_directory', task: 'a', head: 'a', messages: true, sessions: false },
  { type: 'task:completed', task: 'a', head: 'b', messages: true, sessions: true },
  { type: 'task:completed', task: 'b', head: 'a', messages: false, sessions: false },
  { type: 'task:failed', task: 'b', head: 'a', messages: true, sessions: true },
  { type: 'task:cancelled', task: 'a', head: 'b', messages: true, sessions: true },
])('$type of $task at once leaves $head in front', ({ type, task, head, messages, sessions }) => {
  const queued_tasks = [{ task_id: 'b', status: 'queued', created_at: '' }]
  cache.setQueryData(chatKeys.pendingTask('s'), { task_id: 'a', status: 'running', queued_tasks })
  cache.setQueryData(chatKeys.messages('s'), [])
  cache.setQueryData(chatKeys.sessions('w1'), [])
  send(type, { chat_session_id: 's', task_id: task })
  const isStale = (key: readonly unknown[]) => cache.getQueryState(key)?.isInvalidated
  expect(cache.getQueryData<PendingChatTask>(chatKeys.pendingTask('s'))?.task_id).toBe(head)
  expect([isStale(chatKeys.messages('s')), isStale(chatKeys.sessions('w1'))]).toEqual([messages, sessions])
})

it('refreshes the list of chats for a reply in a chat that has not been opened', () => {
  cache.setQueryData(chatKeys.sessions('w1'), [])
  send('chat:done', { chat_session_id: 's', task_id: 'a', message_id: 'm', content: 'Done.' })
  expect(cache.getQueryState(chatKeys.sessions('w1'))?.isInvalidated).toBe(true)
})

it('forgets a deleted conversation, also the open one, but not what was written in it', () => {
  const store = createChatStore({ storage: defaultStorage })
  registerChatStore(store)
  store.getState().setActiveSession('s')
  cache.setQueryData(chatKeys.sessions('w1'), [{ id: 's' }, { id: 'other' }])
  const conversation = [chatKeys.messages('s'), chatKeys.messagesPage('s')]
  for (const key of conversation) cache.setQueryData(key, [])
  useChatDraftStore.setState({ inputDrafts: { s: 'Unsent', left: 'Old', [DRAFT_NEW_SESSION]: 'New' } })
  for (const id of ['left', 's']) send('chat:session_deleted', { chat_session_id: id })
  expect(useChatDraftStore.getState().inputDrafts).toMatchObject({ [DRAFT_NEW_SESSION]: 'New\n\nUnsent' })
  expect(cache.getQueryData(chatKeys.sessions('w1'))).toEqual([{ id: 'other' }])
  expect(conversation.map((key) => cache.getQueryData(key))).toEqual([undefined, undefined])
  expect(store.getState().activeSessionId).toBeNull()
})

it('writes a transcript as it comes while it is shown, and not otherwise', () => {
  const key = chatKeys.taskMessages('t')
  const line = (seq: number) => send('task:message', { task_id: 't', seq, type: 'text' })
  const lines = () => cache.getQueryData<TaskMessage[]>(key)?.map(({ seq }) => seq)
  line(0)
  expect(lines()).toBeUndefined()

  const observer = new QueryObserver(cache, { queryKey: key, queryFn: () => [], initialData: [], staleTime: Infinity })
  stops.push(observer.subscribe(() => {}))
  for (let seq = 1; seq <= 30; seq++) line(seq)
  expect(lines()).toEqual([1])
  vi.advanceTimersByTime(TASK_MESSAGE_FLUSH_MS)
  expect(lines()).toEqual(Array.from({ length: 30 }, (_, index) => index + 1))
})
