/*
 * Tests the saved toolbar preference on real files, and the menu item on an application menu built
 * for each case. The page channel is mocked, so the tests can ask for the visibility as a page
 * would.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Menu } from 'electron'
import { expect, it, onTestFinished, vi } from 'vitest'
import { installDevToolbarToggle, loadDevToolbarVisible, saveDevToolbarVisible } from './dev-toolbar-toggle.ts'

/**
 * Hoisted because `vi.mock` is moved above the imports and its factory needs this object.
 */
const asked = vi.hoisted(() => ({ isVisible: (): boolean => false }))
vi.mock('./page-door.ts', () => ({
  answerAtOnce: (_channel: string, work: () => boolean) => void (asked.isVisible = work),
  broadcast() {},
}))

it('remembers the toolbar, and shows it when in doubt', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'new', 'dev-toolbar.json')
  expect(loadDevToolbarVisible(file)).toBe(true)
  saveDevToolbarVisible(file, false)
  expect(readFileSync(file, 'utf8')).toBe('{\n  "visible": false\n}')
  expect(loadDevToolbarVisible(file)).toBe(false)
  // A string instead of a boolean, a value that isn't an object, and broken JSON all fall back to
  // visible.
  for (const text of ['{"visible":"false"}', 'null', '{']) {
    writeFileSync(file, text)
    expect(loadDevToolbarVisible(file), text).toBe(true)
  }
})

it('is switched in the View menu, and only where it is enabled', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const preferencesPath = join(folder, 'dev-toolbar.json')
  const install = (enabled: boolean) => {
    Menu.setApplicationMenu(Menu.buildFromTemplate([{ role: 'viewMenu', submenu: [{ label: 'Zoom' }] }]))
    installDevToolbarToggle({ enabled, preferencesPath })
    return Menu.getApplicationMenu()!.items[0]!.submenu!.items
  }
  expect(install(false)).toHaveLength(1)
  // No preference is saved yet, which would mean visible, but a disabled toolbar stays hidden.
  expect(asked.isVisible()).toBe(false)

  const toggle = install(true).at(-1)!
  expect([toggle.label, toggle.checked, asked.isVisible()]).toEqual(['Show Dev Toolbar', true, true])
  // One click changes both the answer given to pages and the saved file.
  toggle.click()
  expect([asked.isVisible(), loadDevToolbarVisible(preferencesPath)]).toEqual([false, false])

  Menu.setApplicationMenu(null)
  installDevToolbarToggle({ enabled: true, preferencesPath })
  // Without a menu the saved false from the click above still applies.
  expect(asked.isVisible()).toBe(false)
})
