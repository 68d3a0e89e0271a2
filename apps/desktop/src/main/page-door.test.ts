import { afterEach, expect, it, vi } from 'vitest'
import { answer } from './page-door.ts'

type Handler = (event: unknown, value: unknown) => unknown

const electron = vi.hoisted(() => ({ handlers: new Map<string, Handler>() }))
vi.mock('electron', () => ({
  app: { isPackaged: true },
  BrowserWindow: { fromWebContents: () => ({ id: 1 }) },
  ipcMain: { handle: (channel: string, handler: Handler) => void electron.handlers.set(channel, handler) },
}))
afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

const own = 'app://quorvel/index.html'
const served = 'http://127.0.0.1:4000/index.html'

it.each([
  { shell: 'Electron', page: own, isAnswered: true },
  { shell: 'Electron', page: 'https://team.example/', isAnswered: false },
  { shell: 'Electron', page: served, isAnswered: false },
  { shell: 'Electron', page: own, isInFrame: true, isAnswered: false },
  { shell: 'a shell without schemes', page: served, isAnswered: true },
  { shell: 'a shell without schemes', page: own, isAnswered: false },
])('answers $page under $shell: $isAnswered', async ({ shell, page, isInFrame = false, isAnswered }) => {
  // Whoever starts the application can set this variable.
  vi.stubEnv('QUORVEL_PAGE_ORIGIN', 'http://127.0.0.1:4000')
  vi.spyOn(process, 'versions', 'get').mockReturnValue({
    ...process.versions,
    ...(shell === 'Electron' && { electron: '40.0.0' }),
  })
  answer('window:foreground', () => true)
  const mainFrame = { url: page }
  const event = { sender: { mainFrame }, senderFrame: isInFrame ? { url: page } : mainFrame }
  const answered = async () => electron.handlers.get('window:foreground')!(event, null)
  const result = await answered().catch(() => false)
  expect(result).toBe(isAnswered)
})
