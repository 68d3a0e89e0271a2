/*
 * Drives the auto saver without React, on fake timers and with requests that the tests settle by
 * hand. `form` plays the part of the component: it starts the saver, passes changed inputs to
 * `update` and records what is sent. Tests type, let the delay of 650 ms pass with `wait`, then
 * call `answer` or `refuse` on an entry of `sent` and check the status and the requests.
 */
import { getRequestWorkspace, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createAutoSaver, type AutoSaveInputs } from './auto-saver.ts'

// Must be in place before `form` runs, because the saver sets its timers through the global
// `setTimeout`.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A form whose save requests the test resolves or rejects itself. */
function form(savedValue = '') {
  // One entry per request, in the order of sending. The workspace is read at the moment of
  // sending, which is what the test about switching workspaces compares.
  const sent: {
    text: string
    workspace: string | null
    answer: () => Promise<unknown>
    refuse: () => Promise<unknown>
  }[] = []
  const [onSuccess, onError] = [vi.fn(), vi.fn()]
  let inputs: AutoSaveInputs<{ text: string }> = {
    value: { text: savedValue },
    savedValue: { text: savedValue },
    onSave: ({ text }) =>
      new Promise<void>((resolve, reject) => {
        // Advancing by 0 ms lets the pending promise callbacks run, so the saver has handled the
        // result, and sent any queued value, before the test goes on.
        const settled = () => vi.advanceTimersByTimeAsync(0)
        sent.push({
          text,
          workspace: getRequestWorkspace().slug,
          answer: () => (resolve(), settled()),
          refuse: () => (reject(new Error('refused')), settled()),
        })
      }),
    onSuccess,
    onError,
    enabled: true,
    delay: 650,
    isEqual: (a, b) => a.text === b.text,
  }
  const saver = createAutoSaver(inputs)
  const leave = saver.start()
  // Merges into the inputs given before, so successive calls add up, as with the props of a
  // rerendered form.
  const give = (next: Partial<typeof inputs>) => saver.update((inputs = { ...inputs, ...next }))
  return {
    ...saver,
    sent,
    texts: () => sent.map(({ text }) => text),
    onSuccess,
    onError,
    leave,
    give,
    type: (text: string) => give({ value: { text } }),
    wait: () => vi.advanceTimersByTimeAsync(650),
  }
}

it('sends one request for quick typing, and says how it stands', async () => {
  const { type, wait, getStatus, texts, sent, onSuccess } = form()
  for (const text of ['a', 'ab', 'abc']) {
    type(text)
    expect(getStatus()).toBe('saving')
    // Shorter than the delay, so each new text restarts the timer and `a` and `ab` are never sent.
    await vi.advanceTimersByTimeAsync(100)
  }
  await wait()
  expect(texts()).toEqual(['abc'])
  await sent[0]!.answer()
  expect(getStatus()).toBe('saved')
  expect(onSuccess).toHaveBeenCalledExactlyOnceWith({ text: 'abc' })
})

it('collapses what is typed during a request into one that follows it', async () => {
  const { type, wait, getStatus, texts, sent, onSuccess } = form()
  type('a')
  await wait()
  // Its timer runs out while `a` is in flight, so `ab` is queued. Typing `abc` then replaces the
  // queued value, and `ab` is never sent.
  type('ab')
  await wait()
  type('abc')
  await sent[0]!.answer()
  expect(texts()).toEqual(['a', 'abc'])
  expect([getStatus(), onSuccess.mock.calls.length]).toEqual(['saving', 0])
  await sent[1]!.answer()
  // The timer started by `abc` is still pending. It fires here, finds the text already stored and
  // sends nothing, so the count stays at 2.
  await wait()
  expect([getStatus(), texts().length]).toEqual(['saved', 2])
})

it('saves what is typed during a request in the same workspace, although the window has switched', async () => {
  // Registered before the workspace is set, so it is reset even if an expectation fails.
  onTestFinished(() => setCurrentWorkspace(null, null))
  setCurrentWorkspace('acme', 'w1')
  const { type, wait, flush, sent } = form()
  type('a')
  await wait()
  type('ab')
  // Queues `ab` behind the running request. It is sent after the switch, yet must go to the
  // workspace in which `a` was sent.
  flush()
  setCurrentWorkspace('other', 'w2')
  await sent[0]!.answer()
  expect(sent.map(({ text, workspace }) => [text, workspace])).toEqual([
    ['a', 'acme'],
    ['ab', 'acme'],
  ])
})

// In the first case the answer to `a` already matches the form, so one request is enough. In the
// second the server has `a` while the form is empty again, so the old text must be sent although
// it equals the initial `savedValue`.
it.each([
  { when: 'taken back during the request', back: 'a', status: 'saved', requests: ['a'] },
  { when: 'changed to the old text during the request', back: '', status: 'saved', requests: ['a', ''] },
])('ends right when an edit is $when', async ({ back, status, requests }) => {
  const { type, wait, getStatus, texts, sent } = form()
  type('a')
  await wait()
  type('ab')
  await vi.advanceTimersByTimeAsync(100)
  type(back)
  await sent[0]!.answer()
  await wait()
  await sent[1]?.answer()
  expect([getStatus(), texts()]).toEqual([status, requests])
})

it('keeps a refused value for the next flush, and does not retry by itself', async () => {
  const { type, wait, flush, give, getStatus, texts, sent, onError } = form()
  type('a')
  await wait()
  await sent[0]!.refuse()
  expect(getStatus()).toBe('error')
  expect(onError).toHaveBeenCalledOnce()
  // A rerender passes new objects with the same content.
  give({ value: { text: 'a' }, isEqual: (a, b) => a.text === b.text })
  await wait()
  expect([getStatus(), texts()]).toEqual(['error', ['a']])
  // The refused text was never recorded as stored, so the same value counts as unsaved and is sent
  // again.
  flush()
  expect(texts()).toEqual(['a', 'a'])
})

it('sends nothing while the form is invalid, and starts anew once it is valid', async () => {
  const { type, wait, give, getStatus, texts } = form()
  type('a')
  give({ enabled: false })
  await wait()
  expect([getStatus(), texts()]).toEqual(['idle', []])
  give({ enabled: true })
  expect(getStatus()).toBe('saving')
  await wait()
  expect(texts()).toEqual(['a'])
})

it('sends nothing for a value that is stored already', async () => {
  const { type, wait, give, getStatus, texts } = form()
  type('a')
  // Doesn't restart the timer, because the value itself is unchanged. When the timer fires, the
  // value equals the stored one and the status returns to `idle`.
  give({ savedValue: { text: 'a' } }) // somebody else wrote the same
  await wait()
  type('ab')
  type('a')
  await wait()
  expect([getStatus(), texts()]).toEqual(['idle', []])
})

it('drops a waiting edit when the form goes away, but finishes what was queued', async () => {
  const first = form()
  first.type('a')
  first.leave()
  await first.wait()
  expect(first.texts()).toEqual([])

  const second = form()
  second.type('a')
  await second.wait()
  // Queued, because `a` is still in flight. Leaving cancels timers but not the queue, so `ab` is
  // sent, and its failure is reported although the form is gone.
  second.saveNow({ text: 'ab' })
  second.leave()
  await second.sent[0]!.answer()
  await second.sent[1]!.refuse()
  expect(second.texts()).toEqual(['a', 'ab'])
  expect([second.onSuccess.mock.calls.length, second.onError.mock.calls.length]).toEqual([0, 1])
})
