import { app, BrowserWindow } from 'electron'
import { answer, hear, sendToLiveRenderer } from './page-door.ts'
import { focusWindow } from './page-window.ts'

/**
 * How long a page may take to say whether it asks about unsaved text. The limit for a plain quit is short, because a
 * page that responds too late still asks in `beforeunload`. Updates and sign-outs wait longer: an installer may end the
 * application before a late page can ask, and after a sign-out pages no longer ask.
 */
const RESPONSE_LIMITS_MS = { quit: 1000, other: 10_000 }

interface QuitQuestionDependencies<Window> {
  windows: () => Window[]
  /** Resolves with true if the window asks about unsaved text. If the person discards it, call `goOn`. */
  isAsking: (window: Window, responseLimit: number) => Promise<boolean>
  quit: () => void
}

/** Delays whatever closes all windows until none has unsaved text. So either all windows close, or none does. */
export function createQuitQuestion<Window>({ windows, isAsking, quit }: QuitQuestionDependencies<Window>) {
  let isWaiting = false
  let mayQuit = false
  const quitNow = () => {
    mayQuit = true
    quit()
    mayQuit = false
  }
  let requested: () => unknown = quitNow
  async function isAnyAsking(): Promise<boolean> {
    const limit = requested === quitNow ? RESPONSE_LIMITS_MS.quit : RESPONSE_LIMITS_MS.other
    for (const window of windows()) if (await isAsking(window, limit)) return true
    return false
  }
  async function askBefore(close: () => unknown): Promise<void> {
    // The shortcut can be pressed twice, or repeat.
    if (isWaiting) return
    isWaiting = true
    requested = close
    const isStaying = await isAnyAsking().finally(() => (isWaiting = false))
    if (!isStaying) await close()
  }
  const report = (error: unknown) => console.error('[quit] could not ask the windows:', error)
  return {
    askBefore,
    goOn: () => void askBefore(requested).catch(report),
    beforeQuit: (event: { preventDefault(): void }): void => {
      if (mayQuit || windows().length === 0) return
      event.preventDefault()
      askBefore(quitNow).catch(report)
    },
  }
}

/**
 * Must be called before anything else that reacts to quitting, such as stopping the daemon. Returns a function that asks in
 * the same way before it runs another action that closes all windows.
 */
export function askBeforeQuitting(): (close: () => unknown) => Promise<void> {
  const responses = new Map<BrowserWindow, (isAsking: boolean) => void>()
  hear('quit:response', (isAsking, { window }) => responses.get(window)?.(isAsking === true))
  const question = createQuitQuestion<BrowserWindow>({
    windows: () => BrowserWindow.getAllWindows(),
    async isAsking(window, responseLimit) {
      const isAsking = await new Promise<boolean>((resolve) => {
        responses.set(window, resolve)
        setTimeout(() => resolve(false), responseLimit).unref()
        sendToLiveRenderer(window, 'quit:request', null)
      })
      responses.delete(window)
      if (isAsking) focusWindow(window)
      return isAsking
    },
    quit: () => app.quit(),
  })
  hear('app:quit', question.goOn)
  answer(
    'unsaved-text:ask',
    (_value, { window }) =>
      new Promise<void>((resolve, reject) => {
        const proceed = () => {
          // Brings the window that signs out back to the front, because it may ask about unsent drafts next.
          focusWindow(window)
          resolve()
        }
        question.askBefore(proceed).catch(reject)
      }),
  )
  app.on('before-quit', question.beforeQuit)
  return question.askBefore
}
