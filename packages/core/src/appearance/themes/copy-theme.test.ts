/*
 * Checks that copying a theme picks a free id and name, and that the exported files can be read
 * back as a valid package with the same look.
 */
import { expect, it } from 'vitest'
import { BUILT_IN_THEMES, findBuiltInTheme } from './built-in-themes.ts'
import { exportTheme, themeCopyTarget } from './copy-theme.ts'
import { themeModeVariables } from './theme-mode-variables.ts'
import { themeFromFiles } from './theme-package.ts'
import type { ThemeRecord } from './theme-record.ts'

const guide = 'https://guide.example/themes'
/**
 * The name contains the characters that end a CSS comment, followed by a rule, to test the header
 * of an exported style sheet.
 */
const theme: ThemeRecord = {
  apiVersion: 1,
  id: 'dusk',
  name: 'Dusk */ a{}',
  css: 'a { b: url(fonts/a.woff2) }',
  assets: { 'fonts/a.woff2': 'data:font/woff2;base64,AAEC' },
}

// In the last case the id is cut to 30 characters before "-copy" is added, which gives 35. The
// name is cut to 40 after " copy" is added, so the addition disappears.
it.each([
  { id: 'pop', name: 'Pop', taken: ['pop'], target: { id: 'pop-copy', name: 'Pop copy' } },
  { id: 'pop', name: 'Pop', taken: ['pop-copy', 'pop-copy-2'], target: { id: 'pop-copy-3', name: 'Pop copy 3' } },
  {
    id: 'a'.repeat(40),
    name: 'b'.repeat(40),
    taken: [],
    target: { id: `${'a'.repeat(30)}-copy`, name: 'b'.repeat(40) },
  },
])('names a copy $target.name', ({ id, name, taken, target }) => {
  expect(themeCopyTarget({ ...theme, id, name }, taken)).toEqual(target)
})

it.each(BUILT_IN_THEMES)('copies $name into a package that reads back', (source) => {
  const files = exportTheme(source, { id: 'mine', name: 'Mine' }, guide)
  const read = themeFromFiles(files)
  expect(read).toMatchObject({
    ok: true,
    theme: { id: 'mine', name: 'Mine', version: '0.1.0', description: `Started from ${source.name}.` },
  })
  if (!read.ok) return
  expect(read.theme.options).toEqual(source.options)
  // Variables are compared instead of text, because the export has a header and a different
  // layout.
  expect(themeModeVariables(read.theme.css)).toEqual(themeModeVariables(source.css))
  expect(read.theme.css.startsWith('/* Mine, started from')).toBe(true)
})

it('copies the files of an installed theme, and no rule out of its name', () => {
  const files = exportTheme(theme, { id: 'mine', name: 'Mine' }, guide)
  expect(files.map(({ path }) => path)).toEqual(['manifest.json', 'theme.css', 'fonts/a.woff2'])
  const read = themeFromFiles(files)
  expect(read.ok && read.theme.assets).toEqual(theme.assets)
  // Removes only the first comment, up to its first end mark. Had the name ended the comment
  // early, its remainder would still be here and the comparison would fail.
  expect(read.ok && read.theme.css.replace(/\/\*[^]*?\*\//, '').trim()).toBe(theme.css)
  expect(findBuiltInTheme('pop')!.ownCss).toContain('--pop-signal')
})
