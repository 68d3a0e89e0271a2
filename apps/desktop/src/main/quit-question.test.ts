/*
 * Tests the quit question twice: first alone, with windows that are plain strings, then connected
 * to its channels through mocked modules. In the second test a fake page replies at once,
 * according to whether it holds text.
 */
import { expect, it, vi } from 'vitest'
import { askBeforeQuitting, createQuitQuestion } from './quit-question.ts'

type Listener = (value: unknown, sender: { window: unknown }) => unknown

/**
 * The mock factories are moved above the imports, so the state they share has to be hoisted too.
 */
const pages = vi.hoisted(() => ({
  listeners: new Map<string, Listener>(),
  windows: [{ hasText: false }, { hasText: true }],
  focused: undefined as unknown,
}))
vi.mock('electron', () => ({ app: { on() {} }, BrowserWindow: { getAllWindows: () => pages.windows } }))
vi.mock('./page-window.ts', () => ({ focusWindow: (window: unknown) => (pages.focused = window) }))
// Registering a listener is just storing it in the map under its channel; the binding keeps the
// map as the receiver.
vi.mock('./page-door.ts', () => ({
  answer: pages.listeners.set.bind(pages.listeners),
  hear: pages.listeners.set.bind(pages.listeners),
  sendToLiveRenderer: (window: { hasText: boolean }) => tell('quit:response', window, window.hasText),
}))
const tell = (channel: string, window: unknown, value?: unknown) => pages.listeners.get(channel)!(value, { window })

it.each([{ action: 'quits' }, { action: 'installs an update' }])(
  'asks one window after the other, and $action only when no text is left',
  async ({ action }) => {
    const unsaved = new Set(['first', 'second'])
    const asked: string[] = []
    const ended = vi.fn()
    // Imitates the platform: a quit ends the application unless the handler prevents it. The
    // question calls this again once nobody asks, and that second pass must go through.
    const quit = () => {
      let isPrevented = false
      question.beforeQuit({ preventDefault: () => (isPrevented = true) })
      if (!isPrevented) ended()
    }
    const question = createQuitQuestion({
      windows: () => ['empty', 'first', 'second'],
      isAsking: (window) => {
        if (unsaved.has(window)) asked.push(window)
        return Promise.resolve(unsaved.has(window))
      },
      quit,
    })
    const attempt = action === 'quits' ? quit : () => void question.askBefore(ended)
    // Emptying the list on return makes the next expectation see only windows asked since then.
    const nextAsked = async () => {
      await vi.waitFor(() => expect(asked.length).toBeGreaterThan(0))
      expect(ended).not.toHaveBeenCalled()
      return asked.splice(0)
    }
    attempt()
    // Ignored while the first round is still running, so "first" is recorded once.
    attempt() // the key repeats
    expect(await nextAsked()).toEqual(['first'])
    attempt() // a new attempt, after the person chose to keep editing
    expect(await nextAsked()).toEqual(['first'])
    unsaved.delete('first')
    // Starts again from the first window with the remembered action. "first" has no text now, so
    // the round stops at "second".
    question.goOn()
    expect(await nextAsked()).toEqual(['second'])
    unsaved.delete('second')
    question.goOn()
    await vi.waitFor(() => expect(ended).toHaveBeenCalledOnce())
  },
)

it('returns to the window that signs out once the text in another window is discarded', async () => {
  askBeforeQuitting()
  const [signingOut, other] = pages.windows
  const answered = tell('unsaved-text:ask', signingOut)
  await vi.waitFor(() => expect(pages.focused).toBe(other))
  other!.hasText = false
  // Despite the channel's name, this resumes the last requested action, here the sign-out, and not
  // a quit.
  tell('app:quit', other)
  await answered
  expect(pages.focused).toBe(signingOut)
})
