/*
 * Exercises the way of a theme from files, a folder or an archive to a validated record, and the
 * errors on that way. Small helpers build files in memory and vary one minimal valid manifest, so
 * each case shows only what differs from it. Error lists are compared whole, which fixes their
 * wording and order as well as the absence of further errors. The last cases feed parsed results
 * back in, because a saved theme has to read as the same record.
 */
import { expect, it } from 'vitest'
import { writeZip } from '../../lib/zip/write-zip.ts'
import { parseStoredTheme, parseTheme } from './parse-theme.ts'
import { readThemePackage, themeFromFiles, themeFromFolderFiles } from './theme-package.ts'

const file = (path: string, content = '') => ({ path, data: new TextEncoder().encode(content) })
const manifest = { apiVersion: 1, id: 'dusk', name: 'Dusk' }
/**
 * Gives an empty list for a theme that parses, so comparing with [] asserts acceptance.
 */
const errorsOf = (changes: object, css = '', assets?: unknown) => {
  const result = parseTheme({ manifest: { ...manifest, ...changes }, css, assets })
  return result.ok ? [] : result.errors
}
/**
 * Returns either the options read or the errors, so one comparison also fails with a useful
 * message if the other comes back.
 */
const optionsOf = (...options: unknown[]) => {
  const result = parseTheme({ manifest: { ...manifest, options }, css: '' })
  return result.ok ? result.theme.options : result.errors
}

// The folder of the manifest becomes the root, which leaves outside.png out and shortens the asset
// path. The byte order mark before the JSON is tolerated. An author of 61 characters is dropped
// without an error, and the version is trimmed to "2". LICENSE.png is left out despite its image
// extension.
it('finds a theme inside a folder, and passes over what is no part of it', () => {
  const files = [
    file('.DS_Store'),
    file('__MACOSX/theme/manifest.json', 'x'),
    file('theme/manifest.json', '\ufeff' + JSON.stringify({ ...manifest, author: 'a'.repeat(61), version: ' 2 ' })),
    file('theme/theme.css', 'a{b:url(fonts/A.WOFF2)}'),
    file('theme/fonts/A.WOFF2', 'x'),
    file('theme/LICENSE.png', 'x'),
    file('theme/notes.txt', 'x'),
    file('outside.png', 'x'),
  ]
  expect(themeFromFiles(files)).toEqual({
    ok: true,
    theme: {
      ...manifest,
      version: '2',
      css: 'a{b:url(fonts/A.WOFF2)}',
      assets: { 'fonts/A.WOFF2': 'data:font/woff2;base64,eA==' },
    },
  })
})

// Problems with the manifest come alone, even where theme.css is missing too. In the last case a
// theme.css exists, but not beside the manifest, so it does not count.
it.each([
  { files: [file('theme.css')], error: 'manifest.json is missing' },
  { files: [file('manifest.json', '{')], error: 'manifest.json is not valid JSON' },
  { files: [file('manifest.json', '[]')], error: 'manifest.json must be a JSON object' },
  { files: [file('a/manifest.json', '{}'), file('theme.css')], error: 'theme.css is missing' },
])('says that $error', ({ files, error }) => {
  expect(themeFromFiles(files)).toEqual({ ok: false, errors: [error] })
})

it('reads archives and folders alike', async () => {
  const files = [file('dusk/manifest.json', JSON.stringify(manifest)), file('dusk/theme.css', 'a{}')]
  const theme = { ok: true, theme: { ...manifest, css: 'a{}' } }
  const archive = writeZip(files)
  // A folder that holds just an archive is read like the archive itself, and the extension may be
  // in capitals.
  expect(await themeFromFolderFiles([{ path: 'Dusk.ZIP', data: archive }])).toEqual(theme)
  expect(await readThemePackage([new File([archive], 'dusk.zip')])).toEqual(theme)
  expect(await readThemePackage([new File(['x'], 'dusk.zip')])).toEqual({ ok: false, errors: ['Not a zip file'] })
  // One byte over the limit. These zero bytes are no archive either, yet only the size is
  // reported.
  expect(await readThemePackage([new File([new Uint8Array(1024 * 1024 + 1)], 'dusk.zip')])).toEqual({
    ok: false,
    errors: ['A theme can be at most 1024 KB'],
  })
})

it('lists every problem of a manifest in order', () => {
  // The order is fixed: manifest fields first, then the style sheet, then the options. An
  // apiVersion of "1" fails because it is a string, and a name of spaces counts as empty.
  expect(errorsOf({ apiVersion: '1', id: 'Pop', name: '  ', options: 5 }, '@import "x"')).toEqual([
    'apiVersion must be 1',
    'id must be 1–40 characters of a-z, 0-9 and -',
    'name is required (at most 40 characters)',
    'theme.css line 1: @import is not allowed',
    'options must be a list of at most 24',
  ])
  expect(errorsOf({ id: 'pop' })).toEqual(['"pop" is a built-in theme id'])
  // The name of an inherited object property must not be mistaken for a built-in id.
  expect(errorsOf({ id: 'constructor' })).toEqual([])
})

it('bounds the assets in number and size', () => {
  const font = 'data:font/woff2;base64,AAAA'
  // 25 files, one more than allowed.
  const many = Object.fromEntries(Array.from({ length: 25 }, (_, index) => [`${index}.woff2`, font]))
  expect(errorsOf({}, '', many)).toEqual(['A theme can ship at most 24 fonts and images'])
  // The first asset has the right type but no data after the comma, and the second has valid data
  // under a path that leads outside.
  expect(errorsOf({}, '', { 'a.woff2': 'data:font/woff2;base64,', '../b.woff2': font })).toEqual([
    '"a.woff2" must be a font or image inside the theme folder',
    '"../b.woff2" must be a font or image inside the theme folder',
  ])
  // The empty id is invalid as well, but an oversized theme is refused without listing other
  // problems.
  expect(errorsOf({ id: '' }, '', { 'a.woff2': font + 'A'.repeat(1024 * 1024) })).toEqual([
    'A theme can be at most 1024 KB',
  ])
  // 600,000 characters exceed the 524,288 allowed for a sheet but stay below the 1,048,576 bytes
  // for a whole theme, so only the first limit is reported.
  expect(errorsOf({}, ' '.repeat(600_000))).toEqual(['theme.css line 1: CSS is larger than 512 KB'])
})

const option = { id: 'x', label: 'X' }
const choices = (...values: string[]) => values.map((value) => ({ value, label: value }))

// Small faults are repaired instead of refused: a select whose default is no choice takes its
// first valid one, invalid choices are dropped, and a single colour serves both modes. `read`
// lists only the properties that matter to a case.
it.each([
  { given: { ...option, type: 'toggle', default: 'true' }, read: { default: false } },
  { given: { ...option, type: 'color', default: '#abc' }, read: { default: { light: '#abc', dark: '#abc' } } },
  { given: { ...option, type: 'number', default: 120, max: 100, min: null, unit: '%' }, read: { max: 100, unit: '%' } },
  {
    given: { ...option, type: 'select', default: 'z', choices: [...choices('a', 'B', 'c'), 5] },
    read: { default: 'a', choices: choices('a', 'c') },
  },
  {
    given: { ...option, type: 'variable-select', default: '2px', choices: choices('1px', 'url(x)', '2px') },
    read: { default: '2px', choices: choices('1px', '2px') },
  },
  {
    given: { ...option, type: 'heading', label: { en: ' A ', 'zh-Hans': 'B', EN: 'C', fr: '' }, description: 5 },
    read: { label: { en: 'A', 'zh-Hans': 'B' } },
  },
])('reads an option of type $given.type', ({ given, read }) => {
  // Neither the 5 nor the second option with the same id adds an entry or an error.
  const options = optionsOf(given, 5, given)
  expect(options).toEqual([expect.objectContaining(read)])
  // Stored options are validated by the same rules.
  expect(optionsOf(...options!)).toEqual(options)
})

// A number needs `min` below `max`, a step other than 0 and a short lower-case unit, whereas a
// slider must also have both bounds. A select without any list of choices is reported as an
// unknown type.
it.each<readonly [given: object, error: string]>([
  [{ type: 'toggle', id: 'x' }, 'Option "x" needs an id (a-z, 0-9, -) and a label'],
  [{ type: 'toggle', label: 'X' }, 'Option "" needs an id (a-z, 0-9, -) and a label'],
  [
    { ...option, type: 'color', default: { light: '#abc' } },
    'Option "x" needs a hex default, or one for light and one for dark',
  ],
  ...[{ min: 5, max: 5 }, { step: 0 }, { unit: 'pixels' }, { unit: 'PX' }, { default: '1' }].map(
    (wrong) =>
      [
        { ...option, type: 'number', default: 1, ...wrong },
        'Option "x" needs a numeric default and a unit of letters or %',
      ] as const,
  ),
  [
    { ...option, type: 'slider', default: 1, min: 0 },
    'Option "x" needs a numeric default, min and max and a unit of letters or %',
  ],
  [{ ...option, type: 'font', default: 'a;' }, 'Option "x" needs a default font stack'],
  [{ ...option, type: 'text', default: 'a;' }, 'Option "x" needs a default CSS value'],
  [{ ...option, type: 'select', choices: choices('a') }, 'Option "x" needs at least two valid choices'],
  [{ ...option, type: 'select' }, 'Option "x" has an unknown type'],
  [{ ...option, type: 'constructor' }, 'Option "x" has an unknown type'],
])('refuses the option %j', (given, error) => {
  expect(optionsOf(given)).toEqual([error])
})

it('reads a stored theme to the same record', () => {
  const theme = { ...manifest, css: 'a{}', assets: { 'a.png': 'data:image/png;base64,AAAA' } }
  // The stored form is flat, with the manifest fields beside the css and assets. A null gives an
  // ordinary error instead of throwing.
  expect(parseStoredTheme(theme)).toEqual({ ok: true, theme })
  expect(parseStoredTheme(null)).toEqual({ ok: false, errors: ['theme.css is missing'] })
})
