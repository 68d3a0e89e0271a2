import { beforeEach, expect, it, vi } from 'vitest'
import type { DesktopAPI } from '../shared/channels.ts'
import { readAppInfo, readRuntimeConfig } from './start-values.ts'

/** A fake of the main process. */
const main = vi.hoisted(() => ({
  told: [] as unknown[],
  answers: {} as Record<string, unknown>,
  listeners: new Map<string, (event: object, value: unknown) => void>(),
}))
vi.mock('electron', () => ({
  ipcRenderer: {
    send: (channel: string, value: unknown) => main.told.push([channel, value]),
    sendSync(channel: string, value: unknown) {
      main.told.push([channel, value])
      if (!(channel in main.answers)) throw new Error('no answer')
      return main.answers[channel]
    },
    on: (channel: string, listener: (event: object, value: unknown) => void) => main.listeners.set(channel, listener),
    removeListener: (channel: string) => main.listeners.delete(channel),
  },
}))

let desktopAPI: DesktopAPI
beforeEach(async () => {
  ;({ desktopAPI } = await import('./desktop-api.ts'))
  main.told = []
  main.answers = {}
  main.listeners.clear()
})
const push = (channel: string, value: unknown) => main.listeners.get(channel)?.({}, value)

it('listens before it says so, and says when it stops', () => {
  const heard: unknown[] = []
  const stop = desktopAPI.onSelectTabShortcut((tab) => heard.push(tab))
  expect(main.told).toEqual([['main-renderer:channel-state', { channel: 'tab:select-by-shortcut', ready: true }]])
  for (const value of [0, 1, 2.5, '3', 9, 10, null]) push('tab:select-by-shortcut', value)
  expect(heard).toEqual([1, 9])
  stop()
  expect(main.listeners.size).toBe(0)
  expect(main.told.at(-1)).toEqual(['main-renderer:channel-state', { channel: 'tab:select-by-shortcut', ready: false }])
})

it('lets no malformed message through', () => {
  const heard: unknown[] = []
  const hear = (value: unknown) => heard.push(value)
  desktopAPI.onOpenWorkspacePath(hear)
  desktopAPI.onWindowForegroundChanged(hear)
  desktopAPI.onNavigationGesture(hear)
  desktopAPI.onContextMenu(hear)
  for (const value of [null, { path: 1 }, { path: '/a', navigate: 'yes' }]) push('workspace:open-path', value)
  for (const value of ['true', false]) push('window:foreground-changed', value)
  for (const value of ['up', 'back']) push('navigation:gesture', value)
  push('context-menu:request', { id: 1 })
  expect(heard).toEqual([{ path: '/a', navigate: false }, false, 'back'])
})

it.each([
  { answer: undefined, others: [], focused: false, freeze: null },
  { answer: 'true', others: [], focused: false, freeze: 'true' },
  { answer: ['acme', 1, null], others: ['acme'], focused: false, freeze: ['acme', 1, null] },
  { answer: true, others: [], focused: true, freeze: true },
])('takes the answer $answer for what it is', ({ answer, others, focused, freeze }) => {
  if (answer !== undefined)
    for (const channel of ['window:other-workspaces', 'window:focus-workspace', 'freeze:get-last'])
      main.answers[channel] = answer
  expect(desktopAPI.getOtherWindowWorkspaces()).toEqual(others)
  expect(desktopAPI.focusWorkspaceWindow('acme')).toBe(focused)
  expect(desktopAPI.getLastFreeze()).toEqual(freeze)
  expect(main.told[1]).toEqual(['window:focus-workspace', { workspaceSlug: 'acme', navigate: false }])
})

it('reports whole unread counts', () => {
  for (const count of [3.7, -2]) desktopAPI.setUnreadBadge(count)
  expect(main.told).toEqual([
    ['notification:unread', 3],
    ['notification:unread', 0],
  ])
})

it('starts a page whatever the main process answers', () => {
  expect(readAppInfo({ version: '1.2', os: 'macos' }, 'linux')).toEqual({ version: '1.2', os: 'macos' })
  expect(readAppInfo({ version: '1.2' }, 'win32')).toEqual({ version: 'unknown', os: 'windows' })
  expect(readAppInfo(null, 'aix')).toEqual({ version: 'unknown', os: 'unknown' })
  const config = { ok: false, error: { message: 'broken' } }
  expect(readRuntimeConfig(() => config)).toBe(config)
  expect(readRuntimeConfig(() => null)).toEqual({ ok: false, error: { message: 'Runtime config unavailable' } })
  const fails = () => {
    throw new Error('no main process')
  }
  expect(readRuntimeConfig(fails)).toEqual({ ok: false, error: { message: 'no main process' } })
})
