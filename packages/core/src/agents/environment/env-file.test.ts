/*
 * Checks the dotenv parser and the editor's row conversions against each other. Tables pin how
 * single values and whole texts are read, including which error wins. The later cases send a map
 * through rows and text and back, then list the rows that can't be written.
 */
import { expect, it } from 'vitest'
import { entriesToBulkText, entriesToEnvMap, envMapToEntries } from './env-entries.ts'
import { isEnvFilePaste, parseEnvFile, parseEnvFileResult, parseQuotedValue } from './env-file.ts'

// The first closing quote followed by nothing, blanks or a blank and "#" ends the value. In 'a'b'
// the second quote is followed by b, so the third one closes and a'b remains.
it.each([
  [`'abc'`, 'abc'],
  [`'abc'   # note`, 'abc'],
  [`'abc'# note`, undefined],
  [`'a'b'`, `a'b`],
  [`'a' b`, undefined],
  [`'a' # x 'b'`, 'a'],
  [`''`, ''],
  [`'abc`, undefined],
  [String.raw`'a\nb'`, String.raw`a\nb`],
  [`"it's"`, `it's`],
  ['plain', undefined],
])('reads the quoted value %s', (raw, value) => expect(parseQuotedValue(raw)).toBe(value))

it.each([
  ['# one\n\nno assignment', { kind: 'malformed', line: 3 }],
  ['A=1\nA=2\nbroken', { kind: 'duplicate', line: 2, key: 'A' }],
  ['A=1\r\rB=2\r\n"x', { kind: 'malformed', line: 4 }],
  ['A="1"# note', { kind: 'malformed', line: 1 }],
])('reports the first error of %j', (text, error) => expect(parseEnvFileResult(text)).toEqual({ ok: false, error }))

it('reads names, exports, comments and blanks', () => {
  // Trimming each line also removes the byte order mark. A "#" starts a comment only after a
  // blank, so x#y and #fff stay whole.
  expect(parseEnvFile('\uFEFFexport A = 1 # one\n a.b-c=x#y\nEMPTY=\nCOLOUR=#fff\nURL=https://h/?q=1')).toEqual([
    { key: 'A', value: '1' },
    { key: 'a.b-c', value: 'x#y' },
    { key: 'EMPTY', value: '' },
    { key: 'COLOUR', value: '#fff' },
    { key: 'URL', value: 'https://h/?q=1' },
  ])
  expect(parseEnvFileResult('# nothing\n')).toEqual({ ok: true, assignments: [] })
})

// One assignment, or nothing but comments, is enough, even where parsing would fail or find
// nothing.
it('tells a broken file from a plain name', () => {
  expect(['TOKEN', 'two words', 'A=1\nbroken', '# only a note'].map(isEnvFilePaste)).toEqual([false, false, true, true])
})

it('writes every value so that it reads back the same', () => {
  // Each value strains one rule: BLANKS would be trimmed and HASH cut to "a" if written bare, so
  // they need quotes. The computed key makes __proto__ an own property instead of setting the
  // prototype.
  const map = {
    PLAIN: 'abc',
    EMPTY: '',
    BLANKS: '  a ',
    HASH: 'a # b',
    QUOTES: `"it's"`,
    ODD: `'x' # "y`,
    QUOTED: '"x"',
    LINE: 'a\u2028b',
    ['__proto__']: 'kept',
  }
  const rows = envMapToEntries(map)
  // Comparing the JSON also checks the key order and the own __proto__ key.
  expect(JSON.stringify(entriesToEnvMap(rows))).toBe(JSON.stringify(map))
  const written = entriesToBulkText(rows)
  if (!written.ok) throw new Error(written.reason)
  expect(parseEnvFile(written.text)).toEqual(Object.entries(map).map(([key, value]) => ({ key, value })))
})

// A line break splits every quoted form into two lines, so none reads back as PEM.
it.each([
  [
    [
      { key: 'A', value: '1' },
      { key: 'A', value: '2' },
    ],
    'duplicate',
    'A',
  ],
  [[{ key: '1 A', value: '' }], 'invalid_key', '1 A'],
  [[{ key: 'PEM', value: 'a\nb' }], 'unsupported_value', 'PEM'],
])('refuses to write %j', (rows, reason, key) => expect(entriesToBulkText(rows)).toEqual({ ok: false, reason, key }))
