/*
 * Checks the receipt helpers without rendering: the byte totals, the choice of warnings, and the
 * labels for known and unknown values. Small factories build the receipts, so each test names only
 * the fields it is about.
 */
import type { ContextReceipt } from '@quorvel/core/api/endpoints/tasks.ts'
import type { Lookup, TextSelector } from '@quorvel/core/lib/use-t.ts'
import english from '@quorvel/core/locales/en.ts'
import { expect, it } from 'vitest'
import {
  deliveryLabel,
  loadLabel,
  receiptDeliveryBytes,
  receiptWarnings,
  sourceLabel,
  type ContextSource,
} from './context-receipt.ts'

/**
 * Stands in for the real lookup but reads the real English texts, so a changed text can fail the
 * label test. Fills `{{name}}` from the options; a missing option shows up as "undefined".
 */
const t = ((select: TextSelector, options: Record<string, unknown> = {}) =>
  String(select(english['agents'])).replaceAll(/\{\{(\w+)\}\}/g, (_whole, name: string) =>
    String(options[name]),
  )) as Lookup

/**
 * The defaults describe a skill that arrived as a file and was confirmed, which gives no warning.
 */
const source = (fields: Partial<ContextSource>): ContextSource => ({
  kind: 'skill',
  bytes: 0,
  delivery: 'file',
  load: 'verified',
  ...fields,
})
const receipt = (...sources: ContextSource[]) => ({ runtime: '', mcp_servers: [], sources }) as ContextReceipt

it('counts a source that travelled in another one only once', () => {
  const brief = source({ kind: 'runtime_brief', bytes: 2000 })
  const sources = [
    brief,
    source({ bytes: 500, parent: 'runtime_brief' }),
    source({ bytes: 30 }),
    source({ kind: 'notes', bytes: 4 }),
    source({ kind: 'task_prompt', delivery: 'prompt', bytes: 70 }),
    source({ delivery: 'embedded', bytes: 9 }),
  ]
  // Files are 2000 + 30 + 4 = 2034. The 500 bytes are left out because their source has a parent,
  // and the 9 embedded bytes count nowhere.
  expect(receiptDeliveryBytes(receipt(...sources))).toEqual({
    direct: 70,
    files: 2034,
    instructionFiles: 2000,
    skillPackages: 30,
    otherFiles: 4,
  })
})

it('warns of what the agent did not get, or got in another version', () => {
  const missing = source({ load: 'not_delivered' })
  const other = source({ load: 'verified_other_version', verified_version: '3' })
  const within = source({ load: 'not_delivered', parent: 'runtime_brief' })
  const unwanted = source({ load: 'not_delivered', delivery: 'none' })
  expect(receiptWarnings(receipt(source({}), missing, other, within, unwanted))).toEqual([missing, other])
})

it('names kinds, ways and states, and shows unknown ones as they are', () => {
  const labels = (one: ContextSource) => [sourceLabel(one, t), deliveryLabel(one, t), loadLabel(one, t)]
  expect(labels(source({ name: 'Release notes', path: '/skills/notes' }))).toEqual([
    'Skill: Release notes',
    '/skills/notes',
    'Confirmed',
  ])
  expect(labels(source({ kind: 'memo', name: 'Monday', delivery: 'pigeon', load: 'lost' }))).toEqual([
    'memo: Monday',
    'pigeon',
    'lost',
  ])
  // Without a known version, the label falls back to the text for "unverified".
  expect(labels(source({ kind: 'memo', load: 'verified_other_version' }))).toEqual(['memo', 'File', 'Not confirmed'])
})
