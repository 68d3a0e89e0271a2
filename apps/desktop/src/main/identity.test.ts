import { join } from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import { desktopAppName, takeIdentity } from './identity.ts'

const shell = vi.hoisted(() => ({
  isPackaged: false,
  setName: vi.fn<(name: string) => void>(),
  setPath: vi.fn<(name: string, path: string) => void>(),
  getPath: () => '/data',
  commandLine: { getSwitchValue: vi.fn<() => string>(() => '') },
  setAsDefaultProtocolClient: vi.fn<(...values: unknown[]) => void>(),
}))
vi.mock('electron', () => ({ app: shell }))

const { argv } = process
afterEach(() => {
  vi.unstubAllEnvs()
  vi.clearAllMocks()
  process.argv = argv
  Reflect.deleteProperty(process, 'defaultApp')
})

it.each([
  { isPackaged: true, name: 'Dravik', folder: undefined },
  { isPackaged: false, name: 'Dravik Canary two', folder: join('/data', 'Dravik Canary two') },
])('is called $name when it is packaged: $isPackaged', ({ isPackaged, name, folder }) => {
  vi.stubEnv('DESKTOP_APP_NAME', '  ')
  vi.stubEnv('DESKTOP_APP_SUFFIX', 'two')
  shell.isPackaged = isPackaged
  takeIdentity()
  expect(desktopAppName()).toBe('Dravik')
  expect(shell.setName).toHaveBeenCalledWith(name)
  expect(shell.setPath.mock.calls).toEqual(folder ? [['userData', folder]] : [])
  expect(shell.setAsDefaultProtocolClient.mock.calls).toEqual([['quorvel']])
})

it.each([
  ['out/main.js', join(process.cwd(), 'out/main.js')],
  ['/elsewhere/main.js', '/elsewhere/main.js'],
])('started as the script %s, it has links opened with %s', (script, path) => {
  Object.assign(process, { defaultApp: true, argv: ['shell', script] })
  takeIdentity()
  expect(shell.setAsDefaultProtocolClient.mock.calls).toEqual([['quorvel', process.execPath, [path]]])
})

it('keeps a relative profile folder, also for a start by a link', () => {
  Object.assign(process, { defaultApp: true, argv: ['shell', '/main.js'] })
  shell.commandLine.getSwitchValue.mockReturnValueOnce('profile')
  takeIdentity()
  const folder = join(process.cwd(), 'profile')
  expect(shell.setPath.mock.calls).toEqual([['userData', folder]])
  expect(shell.setAsDefaultProtocolClient.mock.calls).toEqual([
    ['quorvel', process.execPath, ['/main.js', `--user-data-dir=${folder}`]],
  ])
})
