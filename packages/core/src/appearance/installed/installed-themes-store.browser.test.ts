import { afterEach, expect, it, vi } from 'vitest'
import type { ThemeReadResult, ThemeRecord } from '../themes/theme-record.ts'
import {
  findTheme,
  INSTALLED_THEMES_STORAGE_KEY as key,
  revalidate,
  useInstalledThemesStore as store,
  type ThemeFolderResult,
} from './installed-themes-store.ts'

const theme = (id: string, css = ''): ThemeRecord => ({ apiVersion: 1, id, name: id, css })
const { install, installFromStore, uninstall, syncFolder } = store.getState()
const ids = () => store.getState().themes.map(({ id }) => id)
const origins = () => ({ folders: store.getState().folders, fromStore: store.getState().fromStore })

afterEach(() => {
  vi.restoreAllMocks()
  localStorage.removeItem(key)
  store.setState(revalidate(null))
})

it('keeps the twenty newest, and where each came from', () => {
  for (let index = 0; index < 20; index++) install(theme(`t${index}`))
  installFromStore(theme('constructor'), '1.0')
  expect(ids()).toHaveLength(20)
  expect(ids().at(0)).toBe('t1')
  expect(origins()).toEqual({ folders: {}, fromStore: { constructor: '1.0' } })
  install(theme('constructor', 'a{}'))
  expect([findTheme('constructor')?.css, origins().fromStore]).toEqual(['a{}', {}])
  uninstall('constructor')
  expect(findTheme('constructor')).toBeUndefined()
  expect(findTheme('pop')?.name).toBe('Pop')
  expect(revalidate(JSON.parse(localStorage.getItem(key)!).state).themes).toEqual(store.getState().themes)
})

it('changes nothing when the storage is full', () => {
  installFromStore(theme('a'), '1')
  for (let index = 0; index < 19; index++) install(theme(`t${index}`))
  const before = { themes: store.getState().themes, ...origins() }
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(() => install(theme('new'))).toThrow('full')
  expect(() => installFromStore(theme('a', 'b{}'), '2')).toThrow('full')
  expect({ themes: store.getState().themes, ...origins() }).toEqual(before)
})

it('mirrors the themes folder', () => {
  const passed = (folder: string, id: string, css = ''): ThemeFolderResult => ({
    folder,
    result: { ok: true, theme: theme(id, css) },
  })
  const failed: ThemeReadResult = { ok: false, errors: ['x'] }
  install(theme('imported'))
  installFromStore(theme('dusk'), '1')
  syncFolder([passed('a', 'dusk'), passed('b', 'dusk', 'second{}'), passed('c', 'dawn'), passed('d', 'pop')])
  expect(ids()).toEqual(['imported', 'dusk', 'dawn'])
  expect(origins()).toEqual({ folders: { dusk: 'a', dawn: 'c' }, fromStore: {} })

  const { themes } = store.getState()
  syncFolder([
    { folder: 'a', result: failed },
    { folder: 'c', result: failed },
    { folder: 'new', result: failed },
  ])
  expect(store.getState().themes).toBe(themes)
  syncFolder([{ folder: 'c', result: failed }])
  expect([ids(), origins().folders]).toEqual([['imported', 'dawn'], { dawn: 'c' }])
})

it('tests again whatever is stored, and follows other windows', () => {
  const themes = [theme('a'), theme('a', 'x{}'), theme('default'), theme('bad', '@import "x"'), theme('b'), 5]
  const stored = { themes, folders: { a: 'f', b: 5, bad: 'g' }, fromStore: { a: '1', b: '2', bad: '3' } }
  localStorage.setItem(key, JSON.stringify({ state: stored, version: 0 }))
  window.dispatchEvent(new StorageEvent('storage', { key }))
  expect([ids(), origins()]).toEqual([['a', 'b'], { folders: { a: 'f' }, fromStore: { b: '2' } }])
  localStorage.setItem(key, '{')
  window.dispatchEvent(new StorageEvent('storage', { key }))
  expect([ids(), origins()]).toEqual([[], { folders: {}, fromStore: {} }])
})
