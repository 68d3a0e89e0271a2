import { expect, it } from 'vitest'
import { parseReceivedJson } from './direction-marks.ts'

it.each([
  ['as it is', '{"files":[{"filename":"invoice\u202Efdp.exe"}],"issue":{"title":"\u2067Pay\u2069"}}'],
  ['escaped', String.raw`{"files":[{"filename":"invoice\u202efdp.exe"}],"issue":{"title":"\u2067Pay\u2069"}}`],
])('removes direction marks from names and titles in JSON, written %s', (_, json) => {
  expect(parseReceivedJson(json)).toEqual({ files: [{ filename: 'invoicefdp.exe' }], issue: { title: 'Pay' } })
})

it('removes marks that would reorder numbers beside left-to-right letters', () => {
  const record = { title: 'NO93 \u200F947 1117\u200F\nשלום \u200F9!' }
  expect(parseReceivedJson(JSON.stringify(record))).toEqual({ title: 'NO93 947 1117\nשלום \u200F9!' })
})

it('keeps the marks of right-to-left scripts in names, and all marks in texts', () => {
  const record = { name: 'شركة\u200F!', content: 'a \u2067b\u2069' }
  expect(parseReceivedJson(JSON.stringify(record))).toEqual(record)
})
