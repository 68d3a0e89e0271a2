import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { FreezeBreadcrumb } from '@quorvel/core/desktop/bridge.ts'
import { afterEach, beforeEach, expect, it } from 'vitest'
import {
  ackFreezeBreadcrumb,
  clearFreezeBreadcrumb,
  FREEZE_BREADCRUMB_TTL_MS,
  readFreezeBreadcrumb,
  writeFreezeBreadcrumb,
} from './freeze-breadcrumb.ts'

const note: FreezeBreadcrumb = { ownerId: 'main:1', kind: 'unresponsive', context: {}, ts: 1000, version: '1.0.0' }
let folder: string
let file: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quorvel-'))
  file = join(folder, 'note.json')
  writeFreezeBreadcrumb(file, note)
})
afterEach(() => rmSync(folder, { recursive: true }))

it('keeps a note until it is reported', () => {
  expect(readFileSync(file, 'utf8')).toBe(
    '{"ownerId":"main:1","kind":"unresponsive","context":{},"ts":1000,"version":"1.0.0"}',
  )
  expect(readFreezeBreadcrumb(file, 1000 + FREEZE_BREADCRUMB_TTL_MS)).toEqual(note)
  ackFreezeBreadcrumb(file, 1001)
  clearFreezeBreadcrumb(file, 'issue:1')
  expect(readFreezeBreadcrumb(file, 2000)).toEqual(note)
  ackFreezeBreadcrumb(file, 1000)
  expect(readFreezeBreadcrumb(file, 2000)).toBeNull()
})

it('lets its own window take it back', () => {
  clearFreezeBreadcrumb(file, 'main:1')
  expect(existsSync(file)).toBe(false)
})

it.each([
  ['cut short', '{"ownerId":'],
  ['a list', '[{"kind":"unresponsive","ts":1000}]'],
  ['without a time', '{"kind":"unresponsive"}'],
  ['older than a week', JSON.stringify({ ...note, ts: 999 })],
])('removes a note that is %s', (_what, text) => {
  writeFileSync(file, text)
  expect(readFreezeBreadcrumb(file, 1000 + FREEZE_BREADCRUMB_TTL_MS)).toBeNull()
  expect(existsSync(file)).toBe(false)
})

it('never fails over a place that cannot be written', () => {
  const nowhere = join(folder, 'missing', 'note.json')
  writeFreezeBreadcrumb(nowhere, note)
  ackFreezeBreadcrumb(nowhere, 1000)
  clearFreezeBreadcrumb(nowhere)
  expect(readFreezeBreadcrumb(nowhere, 1000)).toBeNull()
})
