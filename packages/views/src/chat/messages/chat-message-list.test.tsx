import { writeTaskMessageBatch } from '@quorvel/core/chat/cache/task-messages.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { Activity } from 'react'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { frame } from '../../testing/frames.ts'
import { testCache } from '../../testing/test-cache.ts'
import type { ChatMessageListProps } from './chat-message-list-props.ts'
import { ChatMessageList } from './chat-message-list.tsx'
import { distanceFromBottom } from './live-end.ts'
import { ChatFrame, makeTalk, serveTranscripts } from './message-list.test-support.tsx'

const scroller = () => document.querySelector<HTMLElement>('[data-tab-scroll-root]')!
const rows = () => [...document.querySelectorAll<HTMLElement>('[data-qv="chat-message"]')]
const visibleTop = () => rows().find((row) => row.getBoundingClientRect().bottom > 60)!

/**
 * Waits until the rows are measured. A row that grows while the reader scrolls can take the view back to the newest
 * message.
 */
async function heightAtRest() {
  let height = 0
  for (let frames = 0; frames < 15; frames += 1) {
    await frame()
    if (scroller().scrollHeight !== height) frames = 0
    height = scroller().scrollHeight
  }
}

async function show(props: ChatMessageListProps, cache = testCache()) {
  const draw = (next: ChatMessageListProps) => (
    <ChatFrame cache={cache}>
      <ChatMessageList revealKey="s" {...next} />
    </ChatFrame>
  )
  const screen = await render(draw(props))
  await vi.waitFor(() => expect(getComputedStyle(scroller()).visibility).toBe('visible'))
  await heightAtRest()
  return { cache, update: (next: ChatMessageListProps) => screen.rerender(draw(next)) }
}
/**
 * Waits until the newest message is in view. On a slow machine the list can become visible earlier, because it stays
 * hidden for half a second at most.
 */
const atNewest = (text: string) =>
  vi.waitFor(() => {
    expect(rows().at(-1)?.textContent).toContain(text)
    expect(distanceFromBottom(scroller())).toBe(0)
  })
const scrollUp = async (pixels: number) => {
  scroller().dispatchEvent(new WheelEvent('wheel', { deltaY: -pixels }))
  scroller().scrollTop -= pixels
  await frame()
  await frame()
}
/**
 * Returns the first visible row and its position after it has stopped moving. Rows are measured when they become
 * visible, which can move the others.
 */
async function settledTop() {
  let row = visibleTop()
  let top = NaN
  await vi.waitFor(() => {
    const before = { row, top }
    row = visibleTop()
    top = row.getBoundingClientRect().top
    expect(row === before.row && top === before.top).toBe(true)
  })
  return { row, top }
}

beforeEach(() => serveTranscripts())

it('shows the first message of a new chat without an empty frame before it', async () => {
  const frames: boolean[] = []
  let request = 0
  const record = () => {
    if (scroller()) frames.push(rows()[0]?.checkVisibility({ visibilityProperty: true }) ?? false)
    request = requestAnimationFrame(record)
  }
  record()
  await show({ messages: makeTalk(1), revealKey: 'new' })
  await atNewest('Question 0')
  cancelAnimationFrame(request)
  expect(frames).not.toContain(false)
})

it('opens at the newest message and renders only those around it', async () => {
  await show({ messages: makeTalk(400) })
  await atNewest('Answer 399')
  expect(rows().length).toBeLessThan(30)
})

it('follows new messages until the reader scrolls away, and then announces replies', async () => {
  const talk = makeTalk(62)
  const { update } = await show({ messages: talk.slice(0, 60) })
  await atNewest('Answer 59')
  await update({ messages: talk.slice(0, 61) })
  await atNewest('Question 60')

  await scrollUp(1500)
  const jump = page.getByRole('button', { name: 'Go to the latest message' })
  await expect.element(jump).toBeVisible()
  const { row, top } = await settledTop()
  await update({ messages: talk })
  const announced = page.getByRole('button', { name: 'New reply' })
  await expect.element(announced).toBeVisible()
  expect(row.getBoundingClientRect().top).toBeCloseTo(top, 0)
  await announced.click()
  await atNewest('Answer 61')
})

it('keeps the view in place while older messages are put above it, also during the selection of text', async () => {
  const talk = makeTalk(150)
  const load = vi.fn()
  const start = 100_000
  const held = { messages: talk.slice(100), firstItemIndex: start, hasOlderMessages: true, onLoadOlderMessages: load }
  const { update } = await show(held)
  expect(load).not.toHaveBeenCalled()
  // Rows that are measured on the way can move the view away from the top again, so a reader has to go on scrolling.
  await vi.waitFor(async () => {
    await scrollUp(100_000)
    expect(load).toHaveBeenCalled()
  })
  const { row, top } = await settledTop()
  row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  const key = row.textContent
  await update({ ...held, messages: talk, firstItemIndex: start - 100 })
  const shift = () =>
    (rows()
      .find(({ textContent }) => textContent === key)
      ?.getBoundingClientRect().top ?? 0) - top
  await vi.waitFor(() => {
    expect(rows()[0]?.textContent).not.toBe(key)
    expect(Math.abs(shift())).toBeLessThan(2)
  })
})

it('lets the reader go on dragging the scrollbar while older messages are put above the others', async () => {
  const talk = makeTalk(150)
  const { update } = await show({ messages: talk.slice(100), firstItemIndex: 100 })
  await scrollUp(1500)
  const { row, top } = await settledTop()
  scroller().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  await update({ messages: talk, firstItemIndex: 0 })
  for (let step = 0; step < 20; step += 1) {
    scroller().scrollTop -= 10
    await frame()
  }
  expect(row.getBoundingClientRect().top - top).toBeGreaterThan(100)
})

const line = (seq: number, fields: Partial<TaskMessage>): TaskMessage => ({
  task_id: 't3',
  seq,
  type: 'text',
  created_at: '2026-01-01T00:03:00Z',
  ...fields,
})

it('turns the live row into the stored reply without rebuilding it', async () => {
  const talk = makeTalk(4)
  const pendingTask = { task_id: 't3', status: 'running', created_at: new Date().toISOString() }
  const { cache, update } = await show({ messages: talk.slice(0, 3), pendingTask })
  await expect.element(page.getByText('Thinking')).toBeVisible()
  await expect.poll(rows).toHaveLength(3)

  writeTaskMessageBatch(cache, 't3', [
    line(1, { type: 'tool_use', tool: 'Read', input: { file_path: 'sync/merge.ts' } }),
    line(2, { type: 'tool_result', tool: 'Read', output: '340 lines' }),
    line(3, { content: 'The later edit ' }),
  ])
  const streamed = page.getByText('The later edit', { exact: true })
  await expect.element(streamed).toBeVisible()
  await expect.element(page.getByText('sync/merge.ts')).toBeVisible()
  const answer = streamed.element().closest('[data-qv="content"]')
  const live = rows().at(-1)

  await update({ messages: talk })
  await expect.element(page.getByText('Answer 3.')).toBeVisible()
  expect(rows().at(-1)).toBe(live)
  expect(page.getByText('Answer 3.').element().closest('[data-qv="content"]')).toBe(answer)
  await expect.element(page.getByText('sync/merge.ts')).not.toBeInTheDocument()
  await page.getByRole('button', { name: '2 steps' }).click()
  await expect.element(page.getByText('sync/merge.ts')).toBeVisible()
})

it('renders the live row alone when lines arrive', async () => {
  const talk = makeTalk(20)
  const { cache } = await show({ messages: talk, pendingTask: { task_id: 'live', status: 'running' } })
  writeTaskMessageBatch(cache, 'live', [line(1, { task_id: 'live', content: 'One' })])
  await expect.element(page.getByText('One', { exact: true })).toBeVisible()
  const changed = new Set<Node>()
  const watcher = new MutationObserver((changes) => {
    for (const { target } of changes) {
      const row = (target instanceof Element ? target : target.parentElement)?.closest('[data-qv="chat-message"]')
      if (row) changed.add(row)
    }
  })
  watcher.observe(scroller(), { childList: true, subtree: true, characterData: true })
  writeTaskMessageBatch(cache, 'live', [line(2, { task_id: 'live', content: ' more' })])
  await expect.element(page.getByText('One more')).toBeVisible()
  watcher.disconnect()
  expect([...changed]).toEqual([rows().at(-1)])
})

it('shows why a run has failed, and what its program said on request', async () => {
  const [question, answer] = makeTalk(2)
  const failed = { ...answer!, content: 'exit code 127, API_KEY=abcdef123', failure_reason: 'runtime_offline' }
  await show({ messages: [question!, failed] })
  await expect.element(page.getByText('The agent’s machine went offline.')).toBeVisible()
  await page.getByRole('button', { name: 'Show details' }).click()
  await expect.element(page.getByText(/exit code 127/)).toBeVisible()
  expect(document.body.textContent).not.toContain('abcdef123')
})

it('copies the text of a reply without the steps', async () => {
  const write = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue()
  onTestFinished(() => write.mockRestore())
  const message = (seq: number, type: TaskMessage['type'], content: string) =>
    ({ task_id: 't1', seq, type, content }) as TaskMessage
  serveTranscripts({ t1: [message(1, 'text', 'First'), message(2, 'thinking', 'Hm'), message(3, 'text', '**Last**')] })
  const [question, answer] = makeTalk(2)
  await show({ messages: [question!, { ...answer!, content: '' }] })
  await page.getByRole('button', { name: 'Copy reply' }).click()
  await vi.waitFor(() => expect(write).toHaveBeenCalled())
  const copied = await write.mock.lastCall![0][0]!.getType('text/plain')
  expect(await copied.text()).toBe('First\n\n**Last**')
})

it('sends a suggestion once, however often it is pressed', async () => {
  const [question, answer] = makeTalk(2)
  let finish = () => {}
  const onQuickAction = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)))
  const quick_actions = ['One', 'Two', 'Three', 'Four'].map((label) => ({ label, prompt: `Say ${label}` }))
  await show({ messages: [question!, { ...answer!, quick_actions }], onQuickAction })
  const two = page.getByRole('button', { name: 'Two' })
  await two.click()
  await userEvent.keyboard('{Enter}')
  expect(onQuickAction).toHaveBeenCalledExactlyOnceWith(quick_actions[1])
  await expect.element(page.getByRole('button', { name: 'Four' })).not.toBeInTheDocument()
  finish()
  await expect.element(two).toBeEnabled()
})

it('keeps the scroll position, or stays at the newest message, while another tab is open', async () => {
  const [cache, talk] = [testCache(), makeTalk(62)]
  const tab = (mode: 'visible' | 'hidden', count: number) => (
    <Activity mode={mode}>
      <ChatFrame cache={cache}>
        <ChatMessageList revealKey="s" messages={talk.slice(0, count)} />
      </ChatFrame>
    </Activity>
  )
  const { rerender } = await render(tab('visible', 60))
  await heightAtRest()
  await atNewest('Answer 59')
  const lookElsewhere = async (count: number) => {
    await rerender(tab('hidden', count))
    await new Promise((resolve) => setTimeout(resolve, 100))
    await rerender(tab('visible', count))
    await heightAtRest()
  }
  await lookElsewhere(61)
  await atNewest('Question 60')
  await scrollUp(1500)
  const { row, top } = await settledTop()
  const text = row.textContent
  await lookElsewhere(62)
  expect(visibleTop().textContent).toBe(text)
  expect(visibleTop().getBoundingClientRect().top).toBeCloseTo(top, 0)
})
