/*
 * Drives the recovery handlers with plain event emitters in place of a window and its page. The
 * fakes and the options write to one shared `happened` list, so the tests check the order of side
 * effects as well as their presence. A prompt stays open until `answer` resolves the oldest
 * question, and fake timers decide when a pause counts as a hang.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { installRendererRecoveryHandlers, type RendererRecoveryPayload } from './renderer-recovery.ts'

const crash = { reason: 'crashed', exitCode: 5 }

function watchedWindow(isDev = false) {
  const happened: string[] = []
  const questions: ((answer: 'reload' | 'dismiss') => void)[] = []
  const page = Object.assign(new EventEmitter(), {
    reload: () => happened.push('reload'),
    // Emits the exit before it returns, so the handlers receive it in the middle of their own
    // reload. The reason is a recoverable one, so only their memory of having ended the page keeps
    // it from being noted and asked about.
    forcefullyCrashRenderer: () => {
      happened.push('end')
      page.emit('render-process-gone', {}, crash)
    },
  })
  const window = Object.assign(new EventEmitter(), { webContents: page, isDestroyed: () => false })
  installRendererRecoveryHandlers(window as never, {
    isDev,
    showReloadPrompt: ({ kind }: RendererRecoveryPayload) => {
      happened.push(`ask ${kind}`)
      return new Promise((resolve) => questions.push(resolve))
    },
    // Throws whenever it is called, so the expected notes also show that a failing context becomes
    // `{}` and doesn't prevent the record.
    getDiagnosticContext: () => {
      throw new Error('the page is gone')
    },
    persistBreadcrumb: ({ kind, context }) => happened.push(`note ${kind} ${JSON.stringify(context)}`),
    clearBreadcrumb: () => happened.push('clear'),
    log: (tag) => happened.push(`log ${tag}`),
  })
  const answer = async (choice: 'reload' | 'dismiss') => {
    questions.shift()!(choice)
    // Even 0 ms lets the awaited prompt continue and runs the `setImmediate` that reloads an ended
    // page.
    await vi.advanceTimersByTimeAsync(0)
  }
  return { window, page, happened, answer }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const crashed = [`note render-process-gone {"details":${JSON.stringify(crash)}}`, 'ask render-process-gone']
const hung = ['note unresponsive {}', 'ask unresponsive']

it('notes a crash and offers a reload', async () => {
  const { page, happened, answer } = watchedWindow()
  // `killed` is not among the recoverable reasons, so it leaves no trace.
  page.emit('render-process-gone', {}, { reason: 'killed', exitCode: 9 })
  expect(happened).toEqual([])
  page.emit('render-process-gone', {}, crash)
  await answer('reload')
  expect(happened).toEqual([...crashed, 'reload'])
})

it('leaves a short pause alone, and takes a longer one back when it ends', () => {
  const { window, happened } = watchedWindow()
  window.emit('unresponsive')
  // One millisecond short of the default delay of 1500. The further 1500 after `responsive` show
  // that the timer was cancelled, not just late.
  vi.advanceTimersByTime(1499)
  window.emit('responsive')
  vi.advanceTimersByTime(1500)
  expect(happened).toEqual([])

  // The second event of each pair must change nothing: one note, one question, one `clear`.
  window.emit('unresponsive')
  window.emit('unresponsive')
  vi.advanceTimersByTime(1500)
  window.emit('responsive')
  window.emit('responsive')
  expect(happened).toEqual([...hung, 'clear'])
})

it.each(['crash', 'close'])('forgets the hang of a window that ends in a %s', (end) => {
  const { window, page, happened } = watchedWindow()
  window.emit('unresponsive')
  if (end === 'crash') page.emit('render-process-gone', {}, crash)
  else window.emit('closed')
  vi.advanceTimersByTime(5000)
  window.emit('responsive')
  expect(happened).toEqual(end === 'crash' ? crashed : [])
})

it('ends a hung page before it loads it again, and keeps its note', async () => {
  const { window, happened, answer } = watchedWindow()
  window.emit('unresponsive')
  vi.advanceTimersByTime(1500)
  await answer('reload')
  window.emit('responsive')
  expect(happened).toEqual([...hung, 'end', 'reload'])
})

it.each(['reload', 'dismiss'] as const)('asks once about a hung page that crashes: "%s"', async (choice) => {
  const { window, page, happened, answer } = watchedWindow()
  window.emit('unresponsive')
  vi.advanceTimersByTime(1500)
  page.emit('render-process-gone', {}, crash)
  await answer(choice)
  // The crash is noted while the first question is open, so it asks nothing. It also ends the
  // hang, so a reload needs no `end` before it.
  expect(happened).toEqual([...hung, crashed[0], ...(choice === 'reload' ? ['reload'] : [])])
})

it('only logs in development', () => {
  const { window, page, happened } = watchedWindow(true)
  page.emit('render-process-gone', {}, crash)
  page.emit('preload-error', {}, 'bridge.cjs', new Error('broken'))
  window.emit('unresponsive')
  vi.advanceTimersByTime(5000)
  // Notes are filtered out because a crash is still recorded in development. The hang adds
  // nothing, as its timer never starts.
  expect(happened.filter((step) => !step.startsWith('note'))).toEqual(['log process-gone', 'log preload-error'])
})
