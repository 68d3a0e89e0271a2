import { beforeEach, expect, it } from 'vitest'
import { MainRendererMessageQueue, parseMainRendererChannelState } from './main-renderer-messages.ts'

interface Window {
  name: string
  open: boolean
}
let a: Window
let b: Window
let sent: string[]
let queue: MainRendererMessageQueue<Window>

beforeEach(() => {
  a = { name: 'a', open: true }
  b = { name: 'b', open: true }
  sent = []
  queue = new MainRendererMessageQueue<Window>({
    send: (window, kind, payload) => sent.push(`${window.name}: ${typeof payload === 'string' ? payload : kind}`),
    isLive: (window) => window.open,
  })
})

function close(window: Window, successor?: Window) {
  window.open = false
  queue.release(window, successor)
}

it('gives what came before any window to the first page that listens, in order', () => {
  queue.enqueue(undefined, 'invite:open', '1')
  queue.enqueue(undefined, 'invite:open', '2')
  queue.setReady(a, 'issue:open', true)
  queue.setReady(b, 'invite:open', true)
  expect(sent).toEqual(['b: 1', 'b: 2'])
})

it('keeps a message for its own window while another one listens', () => {
  queue.setReady(b, 'issue:open', true)
  queue.enqueue(a, 'issue:open', 'link')
  expect(sent).toEqual([])
  queue.setReady(a, 'issue:open', true)
  queue.enqueue(a, 'issue:open', 'next')
  expect(sent).toEqual(['a: link', 'a: next'])
})

it.each([
  { when: 'a window that listens is left', ready: true, successor: true, sentAtOnce: ['b: link'] },
  { when: 'the window left does not listen yet', ready: false, successor: true, sentAtOnce: [] },
  { when: 'no window is left', ready: false, successor: false, sentAtOnce: [] },
])('passes on the messages of a closed window when $when', ({ ready, successor, sentAtOnce }) => {
  if (ready) queue.setReady(b, 'issue:open', true)
  queue.enqueue(a, 'issue:open', 'link')
  close(a, successor ? b : undefined)
  expect(sent).toEqual(sentAtOnce)
  queue.setReady(b, 'issue:open', true)
  expect(sent).toEqual(['b: link'])
})

it('holds messages once a page stops listening, and forgets those of an account that left', () => {
  queue.setReady(a, 'issue:open', true)
  queue.setReady(a, 'issue:open', false)
  queue.enqueue(a, 'issue:open', 'link')
  queue.enqueue(a, 'inbox:open', { slug: 'acme', itemId: '1' })
  queue.clear('inbox:open')
  queue.setReady(a, 'inbox:open', true)
  queue.setReady(a, 'issue:open', true)
  expect(sent).toEqual(['a: link'])
})

it.each([
  { when: 'a reload replaced the page', event: () => queue.pageGone(a), sentNow: [] },
  { when: 'the page stayed after all', event: () => queue.pageStays(a), sentNow: ['a: link'] },
])('sends nothing to a page that is about to go: $when', ({ event, sentNow }) => {
  queue.setReady(a, 'issue:open', true)
  queue.pageLeaves(a)
  queue.setReady(a, 'issue:open', true) // the old page renders once more
  queue.enqueue(a, 'issue:open', 'link')
  expect(sent).toEqual([])
  event()
  expect(sent).toEqual(sentNow)
  queue.setReady(a, 'issue:open', true)
  expect(sent).toEqual(['a: link'])
})

it.each([
  [
    { channel: 'issue:open', ready: true, more: 1 },
    { channel: 'issue:open', ready: true },
  ],
  [{ channel: 'window:close', ready: true }, undefined],
  [{ channel: 'issue:open', ready: 'yes' }, undefined],
  [null, undefined],
])('reads the report %j', (value, report) => expect(parseMainRendererChannelState(value)).toEqual(report))
