import { expect, it } from 'vitest'
import { parseReceivedJson } from './direction-marks.ts'

it.each([
  ['as it is', '{"files":[{"filename":"invoice\u202Efdp.exe"}],"issue":{"title":"\u2067Pay\u2069"}}'],
  ['escaped', String.raw`{"files":[{"filename":"invoice\u202efdp.exe"}],"issue":{"title":"\u2067Pay\u2069"}}`],
])('removes direction marks from names and titles in JSON, written %s', (_, json) => {
  expect(parseReceivedJson(json)).toEqual({ files: [{ filename: 'invoicefdp.exe' }], issue: { title: 'Pay' } })
})

it('keeps the marks of right-to-left scripts in names, and all marks in texts', () => {
  const record = { name: 'شركة\u200F!', content: 'a \u2067b\u2069' }
  expect(parseReceivedJson(JSON.stringify(record))).toEqual(record)
})
