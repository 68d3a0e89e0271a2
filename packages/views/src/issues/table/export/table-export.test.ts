import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { expect, it } from 'vitest'
import { buildIssueTableCsv } from './build-issue-table-csv.ts'
import { propertyDisplayValue } from './property-display-value.ts'

it.each([
  ['=HYPERLINK("https://spy.example")', `"'=HYPERLINK(""https://spy.example"")"`],
  ['+1 for dark mode', "'+1 for dark mode"],
  ['-2+3', "'-2+3"],
  ['@SUM(A1)', "'@SUM(A1)"],
  ['11/14', "'11/14"],
  ['-12.5', '-12.5'],
  ['+7', '+7'],
  ['1, 2', '"1, 2"'],
  ['two\nlines', '"two\nlines"'],
  ['a = b', 'a = b'],
])('writes %j so that no spreadsheet runs, splits or misreads it', (value, written) => {
  expect(buildIssueTableCsv(['Title'], [[value]])).toBe(`Title\r\n${written}\r\n`)
})

const options = ['a', 'b', 'c'].map((id) => ({ id, name: id.toUpperCase(), color: '#123456' }))
it.each([
  { type: 'select', value: 'b', text: 'B' },
  { type: 'select', value: 'gone', text: '' },
  { type: 'multi_select', value: ['b', 'gone', 'a'], text: 'A, B' },
  { type: 'multi_text', value: ['x', 'y'], text: 'x, y' },
  { type: 'multi_actor', value: ['member:1', 'nonsense', 'member:2'], text: 'member 1, member 2' },
  { type: 'checkbox', value: false, text: 'false' },
  { type: 'number', value: -3.5, text: '-3.5' },
  { type: 'date', value: undefined, text: '' },
])('says $value of a property of type $type as "$text"', ({ type, value, text }) => {
  const property = { type, config: { options } } as Property
  expect(propertyDisplayValue(property, value, (kind, id) => `${kind} ${id}`)).toBe(text)
})
