import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { loadDevToolbarVisible, saveDevToolbarVisible } from './dev-toolbar-toggle.ts'

it('remembers the toolbar, and shows it when in doubt', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'new', 'dev-toolbar.json')
  expect(loadDevToolbarVisible(file)).toBe(true)
  saveDevToolbarVisible(file, false)
  expect(readFileSync(file, 'utf8')).toBe('{\n  "visible": false\n}')
  expect(loadDevToolbarVisible(file)).toBe(false)
  for (const text of ['{"visible":"false"}', 'null', '{']) {
    writeFileSync(file, text)
    expect(loadDevToolbarVisible(file), text).toBe(true)
  }
})
