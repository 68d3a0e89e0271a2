import { QueryClient } from '@tanstack/react-query'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
// oxlint-disable-next-line house/layers -- the far end of this test, no part of core
import { startServer, type WorkspaceServer } from '../../../../../standins/workspace-server/src/server.ts'
import { ApiClient, api, setApiInstance } from '../../api/client.ts'
import { useInstalledThemesStore as installed } from '../installed/installed-themes-store.ts'
import { DEFAULT_APPEARANCE } from '../preferences/appearance-preferences.ts'
import { useAppearanceStore } from '../preferences/appearance-store.ts'
import { installStoreTheme } from './install-store-theme.ts'
import { readStoreTheme, storeThemeState } from './theme-store.ts'

let server: WorkspaceServer
const cache = new QueryClient()
const listed = async (id: string) => (await api.listStoreThemes()).find((theme) => theme.id === id)!
const inUse = () => useAppearanceStore.getState().theme

beforeAll(async () => {
  server = await startServer()
  const client = new ApiClient(server.url)
  client.setToken(server.token)
  setApiInstance(client)
})
afterAll(async () => {
  await server.stop()
  installed.setState(installed.getInitialState(), true)
  useAppearanceStore.setState(DEFAULT_APPEARANCE)
})

it('installs a theme, puts it to use, and updates it without changing what is in use', async () => {
  expect(storeThemeState(await listed('tideline'), installed.getState())).toBe('available')
  expect(await installStoreTheme(cache, await listed('tideline'))).toEqual({ ok: true, isUpdate: false })
  expect([inUse(), installed.getState().fromStore]).toEqual(['tideline', { tideline: '2.1.0' }])
  expect(installed.getState().themes[0]?.options?.map(({ type }) => type)).toHaveLength(10)

  useAppearanceStore.getState().set({ theme: 'pop' })
  server.store.raisedThemes.set('tideline', '2.2.0')
  expect(storeThemeState(await listed('tideline'), installed.getState())).toBe('update')
  expect(await installStoreTheme(cache, await listed('tideline'))).toEqual({ ok: true, isUpdate: true })
  expect([inUse(), installed.getState().fromStore]).toEqual(['pop', { tideline: '2.2.0' }])
})

it('installs nothing but what the listing names', async () => {
  const before = installed.getState().themes
  expect(await installStoreTheme(cache, await listed('paper-route'))).toEqual({
    ok: false,
    reason: 'refused',
    errors: ['The release is version 2.9.1, not 3.0.0'],
  })
  const bytes = await api.getStoreThemePackage('night-shift')
  const download = vi.spyOn(api, 'getStoreThemePackage').mockResolvedValue(bytes)
  expect(await readStoreTheme({ id: 'dusk', version: '1.4' })).toEqual({
    ok: false,
    errors: ['The release is the theme "night-shift", not "dusk"'],
  })
  download.mockResolvedValue(new Uint8Array(1024 * 1024 + 1))
  expect(await readStoreTheme({ id: 'night-shift', version: '1.4' })).toEqual({
    ok: false,
    errors: ['A theme can be at most 1024 KB'],
  })
  download.mockRestore()
  expect(installed.getState().themes).toBe(before)
})

it('tells the themes of the store from others with the same id', () => {
  const theme = { apiVersion: 1, id: 'dusk', name: 'Dusk', css: '' } as const
  expect(storeThemeState({ id: 'pop', version: '1' }, { themes: [], fromStore: {} })).toBe('taken')
  expect(storeThemeState({ id: 'dusk', version: '1' }, { themes: [theme], fromStore: {} })).toBe('taken')
  expect(storeThemeState({ id: 'dusk', version: '1' }, { themes: [], fromStore: { dusk: '1' } })).toBe('available')
  expect(storeThemeState({ id: 'dusk', version: '1' }, { themes: [theme], fromStore: { dusk: '2' } })).toBe('update')
})
