/*
 * Covers how stored choices become valid option values, then CSS variables and root attributes,
 * and how variables are read back out of a sheet. The shared options at the top are spread into
 * variants, so a change to their defaults shifts several expected results.
 */
import { expect, it } from 'vitest'
import { themeModeVariables } from './theme-mode-variables.ts'
import { localizedText, themeOptionAttributes, themeOptionValue, themeOptionVariables } from './theme-options.ts'
import type { ThemeOption } from './theme-record.ts'

it('reads the variables that a sheet sets for whole modes', () => {
  // The comment holds a comma and braces that would split the first rule if it were not removed
  // before. Light gets 1px and then 2px for `a`, and the later value stays. None of the selectors
  // in the last rule addresses a whole mode, so 3px appears nowhere.
  const css = `
    @media print { .theme-light, :root.theme-dark /* , x { } */ { --a: 1px; color: red; --A-b : var(--c) } }
    html.theme-light { --a: 2px; --loads: url(x); --constructor: red }
    body.theme-dark, .theme-dark .card, .theme-light:hover, .Theme-Light { --a: 3px }`
  expect(themeModeVariables(css)).toEqual({
    light: { a: '2px', 'A-b': 'var(--c)', constructor: 'red' },
    dark: { a: '1px', 'A-b': 'var(--c)' },
  })
})

const option = { id: 'x', label: 'X' }
/**
 * The default lies above `max` on purpose: 150 is clamped to 100, but Infinity is no usable number
 * and gives the default 120 unclamped.
 */
const number: ThemeOption = { ...option, type: 'number', default: 120, min: 0, max: 100, unit: 'px' }
const color: ThemeOption = { ...option, type: 'color', default: { light: '#111', dark: '#222' } }
const choices = ['a', 'b'].map((value) => ({ value, label: value }))

// Colours are judged per mode, so an invalid light value does not discard a valid dark one.
it.each<[ThemeOption, unknown, unknown]>([
  [number, 150, 100],
  [number, -1, 0],
  [number, Infinity, 120],
  [number, '5', 120],
  [color, { light: '#abc' }, { light: '#abc', dark: '#222' }],
  [color, { light: '#abcd', dark: '#333333' }, { light: '#111', dark: '#333333' }],
  [{ ...option, type: 'select', default: 'a', choices }, 'b', 'b'],
  [{ ...option, type: 'select', default: 'a', choices }, 'gone', 'a'],
  [{ ...option, type: 'toggle', default: false }, 'true', false],
  [{ ...option, type: 'font', default: 'Inter' }, "'", 'Inter'],
  [{ ...option, type: 'heading' }, true, ''],
])('takes for %j the stored %j as %j', (given, stored, value) => {
  expect(themeOptionValue(given, stored)).toEqual(value)
})

it('turns options into variables and attributes', () => {
  const options: ThemeOption[] = [
    { ...option, id: 'constructor', type: 'toggle', default: false },
    { ...option, id: 'on', type: 'toggle', default: true },
    { ...option, id: 'frame', type: 'select', default: 'a', choices },
    { ...color, id: 'ink' },
    { ...option, id: 'gap', type: 'slider', default: 1.5, min: 0, max: 5, unit: 'rem' },
    { ...option, id: 'ratio', type: 'number', default: 2 },
  ]
  const chosen = { ink: { dark: '#fff' }, frame: 'b' }
  // Only a dark ink is chosen, so light keeps #111. The toggles and the select are absent here
  // because they become attributes.
  expect(themeOptionVariables({ options }, chosen)).toEqual({
    light: { '--ink': '#111', '--gap': '1.5rem', '--ratio': '2' },
    dark: { '--ink': '#fff', '--gap': '1.5rem', '--ratio': '2' },
  })
  expect(themeOptionAttributes({ options }, chosen)).toEqual({
    'data-theme-option-constructor': null,
    'data-theme-option-on': 'on',
    'data-theme-option-frame': 'b',
  })
  expect([themeOptionVariables({}), themeOptionAttributes({})]).toEqual([{ light: {}, dark: {} }, {}])
})

// The cases follow the fallback order: exact locale, bare language, sibling region or script,
// English, then whatever text exists.
it.each([
  [{ en: 'E', 'zh-Hans': 'S' }, 'zh-Hant', 'S'],
  [{ en: 'E', zh: 'Z' }, 'zh-Hant', 'Z'],
  [{ fr: 'F', en: 'E' }, 'pt-BR', 'E'],
  [{ fr: 'F' }, 'pt-BR', 'F'],
  ['plain', 'fr', 'plain'],
  [undefined, 'fr', ''],
])('shows %j in %s as "%s"', (text, locale, shown) => {
  expect(localizedText(text, locale)).toBe(shown)
})
