import { expect, it } from 'vitest'
import { findBuiltInTheme } from '../themes/built-in-themes.ts'
import {
  DEFAULT_APPEARANCE,
  isDefaultAppearance,
  sanitizeAppearance,
  sanitizeOptionValue,
  sanitizeThemeOptions,
} from './appearance-preferences.ts'
import { appearanceRootVariables, appearanceStylesheet } from './appearance-styles.ts'
import { isLocalFont } from './local-font.ts'

it.each([
  { stored: null, read: {} },
  { stored: [], read: {} },
  { stored: { style: 'pop' }, read: { theme: 'pop' } },
  { stored: { theme: 'Pop', style: 'pop' }, read: {} },
  { stored: { theme: 'not-installed' }, read: { theme: 'not-installed' } },
  { stored: { cjkFont: 'serif' }, read: { uiCjkFont: 'serif' } },
  { stored: { uiCjkFont: 5, cjkFont: 'serif' }, read: {} },
  { stored: { contentSize: '16', fontSize: 11, density: 'roomy' }, read: { density: 'roomy' } },
  { stored: { contentCjkFont: 'local:Noto Sans', reduceMotion: 1 }, read: { contentCjkFont: 'local:Noto Sans' } },
])('reads $stored field by field', ({ stored, read }) => {
  const preferences = sanitizeAppearance(stored)
  expect(preferences).toEqual({ ...DEFAULT_APPEARANCE, ...read })
  expect(isDefaultAppearance(preferences)).toBe(Object.keys(read).length === 0)
})

it('keeps of stored options what an option could hold', () => {
  const values = [
    NaN,
    Infinity,
    null,
    [],
    'a'.repeat(301),
    'a'.repeat(300),
    { light: '#aabbcc', dark: 5 },
    { dark: '' },
    {},
  ]
  expect(values.map(sanitizeOptionValue).filter((value) => value !== undefined)).toEqual([
    'a'.repeat(300),
    { light: '#aabbcc' },
    { dark: '' },
  ])
  const themes = Object.fromEntries(Array.from({ length: 41 }, (_, index) => [`t${index}`, { a: true }]))
  expect(Object.keys(sanitizeThemeOptions(themes))).toHaveLength(40)
  expect(sanitizeThemeOptions({ constructor: { a: 1, B: 1, c: null }, gone: { a: null }, Bad: { a: 1 } })).toEqual({
    constructor: { a: 1 },
  })
})

it('takes only families that can stand in quotes', () => {
  const families = [
    'Noto Sans CJK SC',
    '思源黑体',
    'a'.repeat(64),
    '',
    ' a',
    'a ',
    'a'.repeat(65),
    'a"',
    'a;',
    'a,',
    'a{',
  ]
  expect(families.filter((family) => isLocalFont(`local:${family}`))).toEqual(families.slice(0, 3))
  expect(isLocalFont('Local:a')).toBe(false)
})

it('writes only what was chosen', () => {
  expect(Object.values(appearanceRootVariables(DEFAULT_APPEARANCE)).filter((value) => value !== null)).toEqual([])
  expect(
    appearanceRootVariables({
      ...DEFAULT_APPEARANCE,
      fontSize: 18,
      contentSize: 16,
      uiCjkFont: 'local:Kai',
      density: 'compact',
    }),
  ).toMatchObject({
    '--font-scale': '1.2857142857142858',
    '--content-scale': '1.1428571428571428',
    '--font-cjk': '"Kai"',
    '--issue-row-height': '2rem',
  })
  const pop = findBuiltInTheme('pop')!
  expect(appearanceStylesheet(pop, DEFAULT_APPEARANCE)).toBe('')
  const theme = { id: 'x', options: [{ id: 'gap', label: 'Gap', type: 'number', default: 1, unit: 'px' } as const] }
  const preferences = { ...DEFAULT_APPEARANCE, themeOptions: { x: { gap: 2 } }, highContrast: true, reduceMotion: true }
  expect(appearanceStylesheet(theme, preferences).split('\n')).toEqual([
    ':root.theme-light { --gap: 2px; }',
    ':root.theme-dark { --gap: 2px; }',
    expect.stringContaining('--muted-foreground: color-mix(in oklab, var(--foreground) 80%, var(--page-canvas));'),
    expect.stringContaining('transition-duration: 0.01ms !important'),
  ])
})
