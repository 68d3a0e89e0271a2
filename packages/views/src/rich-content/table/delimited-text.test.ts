/*
 * Checks delimiter detection, parsing and padding on small inputs, among them unclosed quotes,
 * byte order marks and empty text.
 */
import { expect, it } from 'vitest'
import { parseDelimited, sniffDelimiter, tableDelimiter, toTable } from './delimited-text.ts'

// In `"a"x;b;c,d` the `x` after the closing quote makes the reading malformed for every candidate,
// so the plain count decides: two semicolons against one comma.
it.each([
  ['a;b;c\n1,2,3,4', ';'],
  ['a\tb', '\t'],
  ['"a,b";c\n', ';'],
  ['"a\n;;;",b', ','],
  ['"a"";""b",c', ','],
  ['\uFEFF"a;b",c,d', ','],
  ['a,b;c', ','],
  ['a b', ','],
  ['"a"x;b;c,d', ';'],
  ['"never closed; at all', ','],
  ['', ','],
])('finds the delimiter of %j', (text, delimiter) => expect(sniffDelimiter(text)).toBe(delimiter))

it.each([
  [
    '\uFEFFa,b\r\n1,2\r3,4\n',
    [
      ['a', 'b'],
      ['1', '2'],
      ['3', '4'],
    ],
  ],
  ['"a ""b"", c","d\ne"\n\n,,\nx', [['a "b", c', 'd\ne'], ['', '', ''], ['x']]],
  ['"ab"cd,e"f"', [['abcd', 'e"f"']]],
  ['a,"b,c\nd', [['a', 'b,c\nd']]],
  ['"",""', [['', '']]],
  ['', []],
])('reads %j', (text, records) => expect(parseDelimited(text, ',')).toEqual(records))

it('gives all records the same length, unless one of them is made to fill the memory', () => {
  expect(toTable([['a'], ['1', '2'], []])).toEqual({
    header: ['a', ''],
    rows: [
      ['1', '2'],
      ['', ''],
    ],
    columnCount: 2,
  })
  expect(toTable([])).toEqual({ header: [], rows: [], columnCount: 0 })
  // 50,002 records times 1,000,000 columns exceed the padding limit, so the rows keep their own
  // lengths and only the header is brought to 500 fields.
  const wide = Array<string>(1_000_000).fill('x')
  const { header, rows, columnCount } = toTable([['a'], wide, ...Array.from({ length: 50_000 }, () => ['1'])])
  expect([header.length, rows.length, rows.at(-1), columnCount]).toEqual([500, 50_001, ['1'], 1_000_000])
})

// The first case has a CSV content type, so the file extension alone must decide.
it('takes the tab where the file says so', () => {
  expect(tableDelimiter('text/csv', 'a.TSV')).toBe('\t')
  expect(tableDelimiter('text/tab-separated-values; charset=utf-8', 'a')).toBe('\t')
  expect(tableDelimiter('text/csv', 'a.csv')).toBeUndefined()
})
