/*
 * Drives the transcript button and its dialog in a real browser, by mouse and by keyboard. Each
 * test serves its own messages, renders the button inside `RunsPage` with a fresh cache and then
 * looks at what the dialog shows. Changes to a run reach the dialog in two ways: a rerender with
 * another task, or a batch of messages written straight into the cache. The tests cover masked
 * secrets, focus, repeated requests, deleted transcripts and the scroll position.
 */
import { writeTaskMessageBatch } from '@quorvel/core/chat/cache/task-messages.ts'
import type { AgentTask, TaskMessage } from '@quorvel/core/types/task.ts'
import { nextFrame } from '@quorvel/ui/drag/mouse.test-support.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { testCache } from '../../testing/test-cache.ts'
import { buildTimeline } from './build-timeline.ts'
import { TranscriptButton } from './transcript-button.tsx'
import { makeMessages, makeRun, RunsPage, secondsIn, serveRuns } from './transcript.test-support.tsx'

const button = () => page.getByRole('button', { name: 'View transcript' })
const dialog = () => page.getByRole('dialog', { name: 'Transcript of Fern' })
const steps = () => page.getByRole('region', { name: 'Steps' })
/**
 * Looks the element up on each call, because the steps exist only while the dialog is open.
 */
const scroller = () => steps().element()

/**
 * Appears in both the input and the output of the Bash call, so masking only one of them would
 * fail the test.
 */
const token = `ghp_${'a1B2'.repeat(9)}`
/**
 * A call and its result share a `call_id`. The edit replaces one line with two, which gives the
 * "+2−1" in the dialog. The first two messages alone form a run with an unanswered call, which a
 * later test uses.
 */
const lines = makeMessages([
  { type: 'thinking', content: 'Both tabs write to one queue.' },
  { type: 'tool_use', tool: 'Bash', call_id: '1', input: { command: `TOKEN=${token} npm test` } },
  { type: 'tool_result', tool: 'Bash', call_id: '1', output: `1 failed\nsigned in with ${token}` },
  {
    type: 'tool_use',
    tool: 'Edit',
    call_id: '2',
    input: { file_path: 'src/merge.ts', old_string: 'a', new_string: 'b\nc' },
  },
  { type: 'tool_result', tool: 'Edit', call_id: '2', output: 'done' },
  { type: 'tool_use', tool: 'Vault', call_id: '3', details_hidden: true },
  { type: 'tool_result', tool: 'Vault', call_id: '3', details_hidden: true },
  { type: 'text', content: 'Both edits are **kept** now.' },
])

it('shows a past run with its outcome and each step, without its secrets', async () => {
  // Keeps the text away from the real clipboard and records it for the checks below.
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  serveRuns({ listTaskMessages: async () => lines })
  await page.viewport(1280, 800)
  await render(
    <RunsPage client={testCache()}>
      <TranscriptButton task={makeRun()} agentName="Fern" />
    </RunsPage>,
  )
  await button().click()
  await expect.element(dialog()).toBeVisible()
  for (const text of ['Completed', 'Mira Halvorsen', '1 file+2−1', '1 command', 'fern/merge-edits'])
    await expect.element(dialog()).toHaveTextContent(text)
  await expect.element(steps().getByText('Both edits are kept now.')).toBeVisible()
  // Searches the whole page and not just the dialog, so a token left in a tooltip or another layer
  // would count too.
  expect(document.body.textContent).not.toContain(token)

  await steps().getByRole('button', { name: /Bash/ }).click()
  await expect.element(dialog().getByRole('heading', { name: 'Result' })).toBeVisible()
  await dialog().getByRole('button', { name: 'Copy step' }).click()
  // A copied step holds the call and its result with a blank line between them, so both must be
  // masked.
  expect(copied.mock.lastCall?.[0]).toMatch(/\[Bash\] \{[\s\S]+\n\n[\s\S]+1 failed/)
  expect(copied.mock.lastCall?.[0]).not.toContain(token)
  expect(document.body.textContent).not.toContain(token)

  await steps().getByRole('button', { name: /Vault/ }).click()
  await expect.element(dialog().getByText('Details are hidden')).toBeVisible()
  // `query` does not wait, so this check is only meaningful after the text about hidden details
  // has appeared.
  expect(dialog().getByRole('button', { name: 'Copy step' }).query()).toBeNull()
})

it('can be opened, scrolled and closed by keyboard', async () => {
  // Enough rows to overflow the list, without which PageDown could not move it.
  const many = Array.from({ length: 60 }, (_, at) => ({ type: 'error' as const, content: `Problem ${at}` }))
  serveRuns({ listTaskMessages: async () => makeMessages(many) })
  await render(
    <RunsPage client={testCache()}>
      <TranscriptButton task={makeRun()} agentName="Fern" />
    </RunsPage>,
  )
  // Enter on a focused button produces a click with `detail` 0. The button takes that for keyboard
  // use and therefore returns the focus on close.
  button().element().focus()
  await userEvent.keyboard('{Enter}')
  // The list itself must hold the focus, or PageDown would not scroll it.
  await expect.element(steps()).toHaveFocus()
  await userEvent.keyboard('{PageDown}')
  await expect.poll(() => scroller().scrollTop).toBeGreaterThan(0)
  await userEvent.keyboard('{Escape}')
  await expect.element(dialog()).not.toBeInTheDocument()
  await expect.element(button()).toHaveFocus()
})

it('reads a past run once, but a failed request and a run at work again', async () => {
  // Consumed in order, one answer per request: a failure, an unfinished run, then the whole run.
  const answers = [async () => Promise.reject(new Error('down')), async () => lines.slice(0, 2), async () => lines]
  const list = vi.fn<() => Promise<TaskMessage[]>>(async () => answers.shift()!())
  // The failed request is expected to be logged, which would otherwise clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  serveRuns({ listTaskMessages: list })
  // One cache serves all four openings, so the test can tell a kept transcript from one that is
  // requested again.
  const client = testCache()
  const shown = (status: 'dispatched' | 'completed') => (
    <RunsPage client={client}>
      <TranscriptButton task={makeRun({ status })} agentName="Fern" />
    </RunsPage>
  )
  const { rerender } = await render(shown('dispatched'))
  // Waits until the dialog is gone, so that the next click reaches the button and really opens it
  // anew.
  const openAndClose = async (text: string) => {
    await button().click()
    await expect.element(dialog().getByText(text)).toBeVisible()
    await userEvent.keyboard('{Escape}')
    await expect.element(dialog()).not.toBeInTheDocument()
  }
  await openAndClose('Could not load the transcript. Try again.')
  // The dialog is closed, but a toast still shows the same message.
  await expect.element(page.getByText('Could not load the transcript. Try again.')).toBeVisible()
  await openAndClose('Both tabs write to one queue.')
  await rerender(shown('completed'))
  await openAndClose('Both edits are kept now.')
  await openAndClose('Both edits are kept now.')
  // Four openings but three requests: the failure and the unfinished run were not kept, while the
  // finished run was.
  expect(list).toHaveBeenCalledTimes(3)
})

it('shows the steps of a run whose transcript was open before the start, if only the end is reported', async () => {
  const list = vi.fn<() => Promise<TaskMessage[]>>(async () => [])
  serveRuns({ listTaskMessages: list })
  const client = testCache()
  // `open` is controlled and `onOpenChange` does nothing, so the dialog stays open throughout and
  // no click can trigger a request.
  const shown = (task: AgentTask) => (
    <RunsPage client={client}>
      <TranscriptButton task={task} agentName="Fern" renderButton={false} open onOpenChange={() => {}} />
    </RunsPage>
  )
  const { rerender } = await render(shown(makeRun({ status: 'dispatched', started_at: null, completed_at: null })))
  await expect.element(dialog().getByText('The first steps will appear here')).toBeVisible()
  // Must come before the rerender, so that the request made at the end of the run already finds
  // the steps. The task goes straight from dispatched to finished, without a running state in
  // between.
  list.mockResolvedValue(lines)
  await rerender(shown(makeRun()))
  await expect.element(dialog().getByText('Both edits are kept now.')).toBeVisible()
})

it('shows nothing of a transcript that is deleted while it is open', async () => {
  serveRuns()
  const client = testCache()
  // The same items are passed before and after the deletion, so the dialog has to hide them
  // because of the task's `transcript_purged_at` alone.
  const items = buildTimeline(lines)
  const shown = (task: AgentTask) => (
    <RunsPage client={client}>
      <TranscriptButton task={task} items={items} agentName="Fern" renderButton={false} open />
    </RunsPage>
  )
  const { rerender } = await render(shown(makeRun()))
  await steps().getByRole('button', { name: /Bash/ }).click()
  await expect.element(dialog().getByRole('heading', { name: 'Result' })).toBeVisible()
  await expect.element(dialog().getByText('1 command')).toBeVisible()
  await rerender(shown(makeRun({ transcript_purged_at: secondsIn(200) })))
  await expect.element(dialog().getByRole('heading', { name: 'Result' })).not.toBeInTheDocument()
  await expect.element(dialog().getByText('1 command')).not.toBeInTheDocument()
})

it('follows a run at work at the top, and holds still for whoever reads further down', async () => {
  const client = testCache()
  // Numbers the steps from `seq` on, so `say(61, 3)` yields Tool 61 to Tool 63. Each tool name is
  // different, which keeps consecutive calls from being grouped into one row.
  const say = (seq: number, count: number) =>
    makeMessages(
      Array.from({ length: count }, (_, at) => ({
        type: 'tool_use' as const,
        tool: `Tool ${seq + at}`,
        input: { command: `step ${seq + at}` },
      })),
      seq,
    )
  const list = vi.fn(async () => say(1, 60))
  serveRuns({ listTaskMessages: list })
  const shown = (isLive: boolean) => (
    <RunsPage client={client}>
      <TranscriptButton
        task={makeRun(isLive ? { status: 'running', completed_at: null } : {})}
        agentName="Fern"
        isLive={isLive}
      />
    </RunsPage>
  )
  const { rerender } = await render(shown(true))
  await button().click()
  await expect.element(steps().getByText('Tool 60', { exact: true })).toBeVisible()
  // Events may come without a time. The times of the other steps must still fit into their column.
  const events = say(61, 3).map(({ created_at: _, ...event }) => event)
  // Adds the steps through the cache, without a new request.
  writeTaskMessageBatch(client, 'run', events)
  await expect.element(steps().getByText('Tool 63', { exact: true })).toBeVisible()
  await expect.poll(() => scroller().scrollTop).toBe(0)
  const time = steps().getByText('+02:00').element()
  // A `scrollWidth` above the `clientWidth` would mean that the time is cut off.
  expect(time.scrollWidth).toBeLessThanOrEqual(time.clientWidth)

  await steps().hover()
  // Repeated, because the transcript ignores a scroll that a slow frame delays for too long after the wheel event.
  const scrollAway = async () => {
    // A dispatched wheel event does not scroll by itself. It only announces the user's intent, and
    // the next line moves the list.
    scroller().dispatchEvent(new WheelEvent('wheel', { deltaY: 400 - scroller().scrollTop }))
    scroller().scrollTop = 400
    await new Promise((resolve) => setTimeout(resolve, 100))
    return scroller().scrollTop
  }
  await expect.poll(scrollAway).toBe(400)
  await vi.waitFor(() => expect(steps().getByText('Tool 40', { exact: true }).query()).not.toBeNull())
  const topOf = () => steps().getByText('Tool 40', { exact: true }).element().getBoundingClientRect().top
  // The height of a step is measured after it was rendered, which can still move the other steps.
  let before = NaN
  // Leaves the last position in `before`, which the check after the next batch compares against.
  // The row counts as steady if 30 frames did not move it.
  const isSteady = async () => {
    before = topOf()
    for (let turn = 0; turn < 30; turn += 1) await nextFrame()
    return topOf() === before
  }
  await expect.poll(isSteady).toBe(true)
  writeTaskMessageBatch(client, 'run', say(64, 5))
  // The five new steps go in above Tool 40, so `scrollTop` must grow by their height to hold that
  // row still: from 400 to over 500, or more than 20 pixels a row. The row itself may shift by
  // less than half a pixel.
  await vi.waitFor(() => {
    expect(scroller().scrollTop).toBeGreaterThan(500)
    expect(topOf()).toBeCloseTo(before, 0)
  })

  await rerender(shown(false))
  await expect.element(dialog().getByText('Completed')).toBeVisible()
  // The end of the run causes one more request, besides the one made on opening.
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(2))
  // These calls never got a result, so the mark has to go because the run is no longer live.
  await expect.element(steps().getByRole('img', { name: 'Running' })).not.toBeInTheDocument()
})
