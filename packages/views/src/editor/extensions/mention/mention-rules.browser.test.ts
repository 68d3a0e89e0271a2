import { expect, it } from 'vitest'
import { isMentionBoundaryAfter } from './mention-boundary.ts'
import type { MentionItem } from './mention-item.ts'
import { demoteCancelledItems, groupItems, truncateMentionItems } from './mention-order.ts'

it('begins a mention wherever no word goes on', () => {
  const begins = ['', ' ', '　', '(', '说', 'カー', 'ｶﾞ', 'ไทย', '😀', '-', '𠮷']
  const goesOn = ['a', 'я', 'λ', '7', '_', 'é', 'e\u0301', '𝒂']
  expect(begins.filter((text) => !isMentionBoundaryAfter(text))).toEqual([])
  expect(goesOn.filter(isMentionBoundaryAfter)).toEqual([])
})

const make = (type: MentionItem['type'], count: number, fields: Partial<MentionItem> = {}): MentionItem[] =>
  Array.from({ length: count }, (_, index) => ({ type, id: `${type}${index}`, label: `${type} ${index}`, ...fields }))
const countOf = (items: MentionItem[], type: MentionItem['type']) => items.filter((item) => item.type === type).length

it('keeps places for live projects, documents and the highlighted row', () => {
  const cancelled = make('project', 1, { id: 'old', projectStatus: 'cancelled' })
  const items = [...make('issue', 30), ...make('project', 6), ...cancelled, ...make('doc', 4)]
  const shown = truncateMentionItems(items, 'x', 'issue:issue29')
  expect([shown.length, countOf(shown, 'project'), countOf(shown, 'doc')]).toEqual([20, 5, 3])
  expect(shown.map(({ id }) => id)).toContain('issue29')
})

it('puts what was cancelled last, unless the words name it', () => {
  const closed = { type: 'issue', statusCategory: 'closed' } as const
  const items: MentionItem[] = [
    { ...closed, id: 'a', label: 'QRV-1', description: 'Edits are lost' },
    { ...closed, id: 'b', label: 'QRV-2', description: 'Tiles flicker' },
    { type: 'issue', id: 'c', label: 'QRV-21' },
    { type: 'member', id: 'd', label: 'Mira' },
    { type: 'project', id: 'e', label: 'Now', group: 'current', projectStatus: 'cancelled' },
  ]
  const groups = groupItems(demoteCancelledItems(items, '2'), '2')
  expect(groups.map(({ group, rows }) => [group, rows.map(({ id }) => id).join()])).toEqual([
    ['current', 'e'],
    ['users', 'd'],
    ['issues', 'b,c'],
    ['cancelled', 'a'],
  ])
})
