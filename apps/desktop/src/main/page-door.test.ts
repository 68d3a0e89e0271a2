/*
 * Checks that only the main frame of the application's own page gets an answer. `answer` hands its
 * handler to a fake `ipcMain`, and the test calls that handler with events built by hand.
 */
import { expect, it, vi } from 'vitest'
import { answer } from './page-door.ts'

type Handler = (event: unknown, value: unknown) => unknown

const electron = vi.hoisted(() => ({ handlers: new Map<string, Handler>() }))
vi.mock('electron', () => ({
  app: { isPackaged: true },
  BrowserWindow: { fromWebContents: () => ({ id: 1 }) },
  ipcMain: { handle: (channel: string, handler: Handler) => void electron.handlers.set(channel, handler) },
}))

const own = 'app://quorvel/index.html'

it.each([
  { page: own, isAnswered: true },
  { page: 'https://team.example/', isAnswered: false },
  { page: 'http://127.0.0.1:4000/index.html', isAnswered: false },
  { page: own, isInFrame: true, isAnswered: false },
])('answers $page: $isAnswered', async ({ page, isInFrame = false, isAnswered }) => {
  answer('window:foreground', () => true)
  const mainFrame = { url: page }
  // Frames are compared by identity, so a separate object with the same URL is enough to act as an
  // inner frame.
  const event = { sender: { mainFrame }, senderFrame: isInFrame ? { url: page } : mainFrame }
  // A refusal is thrown synchronously. The async wrapper turns it into a rejection that `catch`
  // can handle.
  const answered = async () => electron.handlers.get('window:foreground')!(event, null)
  const result = await answered().catch(() => false)
  expect(result).toBe(isAnswered)
})
