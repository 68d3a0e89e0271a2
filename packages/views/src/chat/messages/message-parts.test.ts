/*
 * Tests the functions behind the message list that work without rendering: building rows,
 * splitting a transcript, finding and cleaning reply text, naming the stage of a run, wording
 * failures and formatting times. Two small factories create messages and transcript items, and
 * each test passes them straight to the function and compares the result. Nothing is shared
 * between tests except these factories, so they can run in any order.
 */
import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { describe, expect, it } from 'vitest'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { buildChatRows } from './chat-rows.ts'
import { failureTextKey } from './failure-reason.ts'
import { hasReplyText } from './message-text.ts'
import { formatMessageTime } from './message-time.ts'
import { stripChatQuickActionsProtocol } from './quick-actions-protocol.ts'
import { effectiveTaskStatus, pickStageKeys } from './task-stage.ts'
import { splitTimeline } from './turn-timeline.ts'

/**
 * The content defaults to the id, so a message has visible text unless a test overrides it.
 */
const message = (id: string, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  chat_session_id: 's',
  role: 'assistant',
  content: id,
  created_at: '2026-03-04T08:05:00Z',
  ...fields,
})
/**
 * `seq` is the position in the list, so `items('text', 'tool_use')` has the contents "text 0" and
 * "tool_use 1".
 */
const items = (...types: string[]): TranscriptItem[] =>
  types.map((type, seq) => ({ seq, type, content: `${type} ${seq}` }))

it('gives a reply the key of the live row that it takes over, and each row a key of its own', () => {
  const talk = [
    message('kickoff', { role: 'user', message_kind: 'onboarding_kickoff' }),
    message('question', { role: 'user', task_id: 't' }),
    message('stopped', { task_id: 't' }),
    message('late', { task_id: 't' }),
  ]
  const keys = (messages: ChatMessage[], liveTaskId?: string) =>
    buildChatRows(messages, liveTaskId).map(({ key }) => key)
  // The kickoff message gets no row. The live run has no stored reply yet, so it adds a row with
  // the key `task:t`.
  expect(keys(talk.slice(0, 2), 't')).toEqual(['message:question', 'task:t'])
  // Two replies belong to the same run. The first takes over `task:t`, and the second falls back
  // to its own id, because keys must be unique.
  expect(keys(talk)).toEqual(['message:question', 'task:t', 'message:late'])
  // `toBe` compares identity: two calls with the same messages must return the very same row
  // object, not an equal copy.
  expect(buildChatRows(talk, undefined)[1]).toBe(buildChatRows(talk, undefined)[1])
})

it.each([
  { types: ['text'], preface: 0, middle: 0, final: 1 },
  { types: ['thinking'], preface: 0, middle: 1, final: 0 },
  { types: ['text', 'tool_use', 'text', 'tool_result', 'text'], preface: 1, middle: 3, final: 1 },
])('splits $types', ({ types, ...sizes }) => {
  // In the longest case, the first text is the preface and the last is the final part. The text
  // between the two tool items counts as work, which makes three items in the middle. A single
  // text is final, not preface.
  const { preface, middle, final } = splitTimeline(items(...types))
  expect({ preface: preface.length, middle: middle.length, final: final.length }).toEqual(sizes)
})

it('finds the text of a reply in its message or in the transcript around the work', () => {
  const empty = message('', { content: ' ' })
  expect(hasReplyText(message('Done'), [])).toBe(true)
  expect(hasReplyText(empty, items('text', 'tool_use', 'text'))).toBe(true)
  expect(hasReplyText(empty, items('tool_use'))).toBe(false)
  // The transform is applied before the check, so a message whose text it removes entirely has
  // nothing to copy.
  expect(hasReplyText(message('draft'), [], () => '')).toBe(false)
})

/**
 * Opens the block without closing it, as in a reply that still streams. Cases with a closed block
 * add the closing fence themselves.
 */
const block = (body: string) => `\`\`\`quick-actions\n${body}`
it.each([
  { when: 'it still streams', content: `Done.\n\n${block('[{')}`, shown: 'Done.' },
  { when: 'it is closed', content: `Done.\r\n${block('[]\n```')}\n `, shown: 'Done.' },
  { when: 'nothing else was said', content: block(''), shown: '' },
  { when: 'text follows', content: `${block('[]\n```')}\nMore`, shown: `${block('[]\n```')}\nMore` },
  {
    when: 'there are two',
    content: `${block('[]\n```')}\n${block('[]\n```')}`,
    shown: block('[]\n```'),
  },
])('hides the block of suggestions when $when', ({ content, shown }) => {
  expect(stripChatQuickActionsProtocol(content)).toBe(shown)
})

describe('the stage of a run', () => {
  // The tool name is in capitals to cover the lookup, which ignores case.
  const lines = (...types: TaskMessage['type'][]): TaskMessage[] =>
    types.map((type, seq) => ({ task_id: 't', seq, type, tool: 'BASH' }))
  // Availability matters only while a run is queued or dispatched. A deferred or running one keeps
  // its stage even if the machine is offline.
  it.each([
    { status: 'deferred', availability: 'offline', stage: { stageKey: 'retrying' } },
    { status: 'queued', availability: 'offline', stage: { stageKey: 'offline', static: true } },
    { status: 'dispatched', availability: 'unstable', stage: { stageKey: 'reconnecting' } },
    { status: 'dispatched', availability: 'online', stage: { stageKey: 'starting_up' } },
    { status: 'running', availability: 'offline', stage: { stageKey: 'thinking' } },
  ] as const)('is $stage.stageKey when it is $status and its machine $availability', (given) => {
    expect(pickStageKeys(given.status, [], given.availability)).toEqual(given.stage)
  })

  it('follows the transcript', () => {
    // The error and the tool result are skipped, so the tool call before them still decides the
    // stage.
    expect(pickStageKeys('running', lines('text', 'tool_use', 'tool_result', 'error'), 'online')).toMatchObject({
      toolKey: 'command',
    })
    expect(pickStageKeys('running', lines('tool_use', 'text'), 'online')).toEqual({ stageKey: 'typing' })
    expect(effectiveTaskStatus('dispatched', lines('text'))).toBe('running')
    // Only a missing, queued or dispatched status is overridden by a transcript. Waiting for a
    // directory is kept.
    expect(effectiveTaskStatus('waiting_local_directory', lines('text'))).toBe('waiting_local_directory')
  })
})

// An unknown kind falls back to the part before the dot. Plain objects inherit a property named
// "constructor", so that case fails if the lookup accepts inherited properties.
it.each([
  ['cancelled', 'manual'],
  ['agent_error.context_overflow', 'context_overflow'],
  ['agent_error.new_kind', 'agent_error'],
  ['constructor', 'fallback'],
])('words the failure "%s" as "%s"', (reason, key) => expect(failureTextKey(reason)).toBe(key))

it('tells the time of day, with the date and the year where they differ', () => {
  // Both dates are built in local time, so the expected texts hold in any time zone. Months count
  // from 0, so 2 is March.
  const now = new Date(2026, 2, 4, 18)
  const at = (...date: [number, number, number]) => new Date(...date, 9, 5).toISOString()
  expect(formatMessageTime(at(2026, 2, 4), 'en-GB', now)).toBe('09:05')
  expect(formatMessageTime(at(2026, 2, 3), 'en-GB', now)).toBe('03/03, 09:05')
  expect(formatMessageTime(at(2025, 2, 3), 'en-GB', now)).toBe('03/03/2025, 09:05')
  expect(formatMessageTime('soon', 'en-GB', now)).toBe('')
})
