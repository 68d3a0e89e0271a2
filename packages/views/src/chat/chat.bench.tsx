import { writeTaskMessageBatch } from '@quorvel/core/chat/cache/task-messages.ts'
import type { ChatPages } from '@quorvel/core/chat/cache/message-cache.ts'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { createRoot } from 'react-dom/client'
import { typeAndMeasure } from '../editor/typing.bench.tsx'
import { frame, framesOf, rest, toAndFro, type Frames } from '../testing/frames.ts'
import ChatPage from './screens/chat.tsx'
import { agent, openChats, session } from './sending/chat-sending.test-support.tsx'

const PAGE_SIZE = 50

interface ChatFigures {
  /** The times in ms from a key press until the letter is visible, while an agent is replying. */
  keys: number[]
  /** The durations of frames while an agent is replying and the conversation is scrolled. */
  frames: Frames
  /** The times in ms from a click on another, prefetched chat until its messages are visible. */
  switches: number[]
}

const answer =
  'The planner reads each visit **twice**, so the later edit wins.\n\n- It asks `sync/queue.ts` first\n- Then the server, [as before](https://team.example)\n\n'

const makeMessages = (chat: string, count: number): ChatMessage[] =>
  Array.from({ length: count }, (_, index) => ({
    id: `${chat}-${index}`,
    chat_session_id: chat,
    role: index % 2 === 0 ? 'user' : 'assistant',
    content: index % 2 === 0 ? `Question ${index}` : answer.repeat(1 + (index % 3)),
    task_id: `${chat}-t${index - (index % 2)}`,
    elapsed_ms: 42_000,
    created_at: new Date(Date.UTC(2026, 0, 1) + index * 60_000).toISOString(),
  }))

/** Splits messages into pages in the format of the query cache, which has the newest page first. */
function pagesOf(messages: ChatMessage[]): ChatPages {
  const starts = Array.from(
    { length: Math.ceil(messages.length / PAGE_SIZE) },
    (_, page) => page * PAGE_SIZE,
  ).toReversed()
  return {
    pages: starts.map((start) => ({
      messages: messages.slice(start, start + PAGE_SIZE),
      limit: PAGE_SIZE,
      has_more: start > 0,
      next_cursor: start > 0 ? messages[start]! : null,
    })),
    pageParams: starts.map((start) => (start + PAGE_SIZE >= messages.length ? null : messages[start + PAGE_SIZE]!)),
  }
}

const makeLine = (seq: number): TaskMessage => ({
  task_id: 'live',
  seq,
  ...(seq % 3 === 0
    ? { type: 'text', content: `Line ${seq} of the answer. ` }
    : { type: 'tool_use', tool: 'Read', input: { file_path: `a-${seq}` } }),
  created_at: new Date(Date.UTC(2026, 0, 3) + seq).toISOString(),
})

/** Measures the chat page with a long conversation while an agent is replying. Must run in a browser. */
export async function measureChat({
  messages = 2000,
  lines = 1000,
  frames = 200,
  keys = 30,
} = {}): Promise<ChatFigures> {
  const pending = { task_id: 'live', status: 'running', created_at: '2026-01-03T00:00:00Z', supports_queue: true }
  const transcript = Array.from({ length: lines }, (_, seq) => makeLine(seq))
  const talks = { long: pagesOf(makeMessages('long', messages)), other: pagesOf(makeMessages('other', 100)) }
  const {
    client,
    wrapper: Wrapper,
    store,
  } = await openChats({
    sessions: [session('long'), session('other')],
    agents: [agent('fern')],
    api: {
      listChatMessagesPage: async (id: keyof typeof talks) => talks[id].pages[0],
      getPendingChatTask: async (id: string) => (id === 'long' ? pending : {}),
      listChatSessionWakeups: async () => [],
      listTaskMessages: async (id: string) => (id === 'live' ? transcript : []),
      markChatSessionRead: async () => undefined,
    },
  })
  for (const [id, talk] of Object.entries(talks)) {
    client.setQueryData(chatKeys.messagesPage(id), talk)
    client.setQueryData(chatKeys.pendingTask(id), id === 'long' ? pending : {})
    client.setQueryData(chatKeys.wakeups(id), [])
  }
  client.setQueryData(chatKeys.taskMessages('live'), transcript)
  store.setActiveSession('long')

  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'h-screen w-screen bg-page-canvas'
  const root = createRoot(place)
  root.render(
    <Wrapper>
      <ChatPage />
    </Wrapper>,
  )
  const until = async (isThere: () => unknown) => {
    while (!isThere()) await frame()
  }
  const message = (chat: string) => place.querySelector(`[data-comment-content^="${chat}-"]`)
  // The agent's current reply is higher than the page, so it is the only visible row.
  const firstRow = () => place.querySelector('[data-qv=chat-message]')
  await until(firstRow)
  const scroller = scrollerOf(firstRow())
  await until(() => place.querySelector('[contenteditable=true]'))
  await rest(1000)

  let seq = lines
  const growth = setInterval(() => writeTaskMessageBatch(client, 'live', [makeLine(seq++), makeLine(seq++)]), 50)
  place.querySelector<HTMLElement>('[contenteditable=true]')?.focus()
  const keyTimes = await typeAndMeasure(keys)

  const end = scroller.scrollTop
  const frameTimes = await framesOf(frames, (index) => {
    scroller.scrollTop = end - toAndFro(index / frames) * 8000
  })
  clearInterval(growth)

  const show = (chat: string) => place.querySelector<HTMLElement>(`[data-chat-thread-row=${chat}]`)?.click()
  const switches: number[] = []
  for (let turn = 0; turn < 5; turn += 1) {
    const before = performance.now()
    show('other')
    await until(() => message('other'))
    await frame()
    switches.push(performance.now() - before)
    show('long')
    await rest(500)
  }
  root.unmount()
  place.remove()
  return { keys: keyTimes, frames: frameTimes, switches }
}

function scrollerOf(element: Element | null): HTMLElement {
  let parent = element?.parentElement
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) parent = parent.parentElement
  if (!parent) throw new Error('The conversation has no scroller')
  return parent
}
