import { expect, it } from 'vitest'
import type { TranscriptStep } from '../../../runs/transcript/build-steps.ts'
import { toolLabel } from './app-calls/tool-label.ts'
import { interleaveSteers, type DeliveredSteer } from './delivered-steers.ts'
import { formatAgentNames } from './steering/format-agent-names.ts'

const at = (second: number) => new Date(Date.UTC(2026, 0, 1, 9, 0, second)).toISOString()
const row = (seq: number, startedAt?: string): TranscriptStep => ({
  kind: 'text',
  seq,
  item: { seq, type: 'text' },
  startedAt,
})
const steer = (id: string, second: number): DeliveredSteer => ({
  id,
  actorType: 'member',
  actorId: 'mira',
  content: '',
  deliveredAt: at(second),
})

it.each([
  { when: 'read before the first step', rows: [row(1, at(5))], steers: [steer('a', 1)], order: ['a', 1] },
  {
    when: 'read among hidden steps',
    rows: [row(1, at(5))],
    steers: [steer('a', 1)],
    hasEarlier: true,
    order: [1],
  },
  { when: 'read as a step began', rows: [row(1, at(5))], steers: [steer('a', 5)], order: [1, 'a'] },
  {
    when: 'two read before one step',
    rows: [row(1, at(1)), row(2, at(9))],
    steers: [steer('late', 7), steer('early', 3)],
    order: [1, 'early', 'late', 2],
  },
  { when: 'a step has no time', rows: [row(1), row(2, at(9))], steers: [steer('a', 3)], order: [1, 'a', 2] },
])('puts a comment in its place among the steps: $when', ({ rows, steers, hasEarlier = false, order }) => {
  const items = interleaveSteers(rows, steers, hasEarlier)
  expect(items.map((item) => item.steer?.id ?? item.row?.seq)).toEqual(order)
})

it.each([
  ['gmail', 'GMAIL_SEND_EMAIL', 'Send email'],
  ['google-docs', 'GOOGLE_DOCS_READ', 'Read'],
  ['gmail', 'OTHER_TOOL', 'Other tool'],
  ['gmail', 'GMAIL_', 'GMAIL_'],
])('names the tool %s %s', (toolkit, tool, label) => expect(toolLabel(toolkit, tool)).toBe(label))

it.each([
  ['en', ['Fern', 'Otis'], 'Fern and Otis'],
  ['zh-Hans', ['Lambda', 'Orion'], 'Lambda 和 Orion'],
  ['zh-Hans', ['小蕨', 'Orion'], '小蕨和 Orion'],
  ['zh-Hans', ['Ada', 'Bo', 'Cy'], 'Ada、Bo 和 Cy'],
])('joins names in %s', (locale, names, text) => expect(formatAgentNames(locale, names)).toBe(text))
