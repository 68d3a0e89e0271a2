import { findBuiltInTheme } from '@quorvel/core/appearance/themes/built-in-themes.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import tokensCss from '@quorvel/ui/tokens.css?raw'
import { expect, it } from 'vitest'
import { swatchTokens, THEME_SWATCH_BASE } from './theme-swatch-tokens.ts'

const theme = (css: string, options?: ThemeRecord['options']): ThemeRecord => ({
  apiVersion: 1,
  id: 'dusk',
  name: 'Dusk',
  css,
  ...(options && { options }),
})

it('shows the default look where a theme sets nothing', () => {
  const [light = '', dark = ''] = tokensCss.split('\n.theme-dark {')
  for (const [mode, css] of Object.entries({ light, dark })) {
    const { info, ...declared } = THEME_SWATCH_BASE[mode as 'light' | 'dark']
    for (const [name, value] of Object.entries(declared)) expect(css).toContain(`\n  --${name}: ${value};`)
    expect(info).toBe(declared.brand)
    expect(swatchTokens(findBuiltInTheme('default')!, mode as 'light' | 'dark')).toEqual({ info, ...declared })
  }
})

const accent = {
  id: 'accent',
  label: 'Accent',
  type: 'color',
  default: { light: '#111111', dark: '#eeeeee' },
} as const

it.each([
  { when: 'it is a colour option', rules: '--brand: var(--accent); --accent: #abcdef', brand: '#eeeeee' },
  { when: 'it leads on to others', rules: '--brand: var(--a); --a: var(--b); --b: #123456', brand: '#123456' },
  { when: 'it has a fallback', rules: '--brand: var(--a, red); --a: blue', brand: 'var(--a, red)' },
  { when: 'it names nothing', rules: '--brand: var(--constructor)', brand: 'var(--constructor)' },
  { when: 'it names itself', rules: '--brand: var(--brand)', brand: 'var(--brand)' },
  {
    when: 'it would grow without end',
    rules: `--brand: ${'var(--b) '.repeat(20)}; --b: ${'var(--b) '.repeat(20)}`,
    brand: THEME_SWATCH_BASE.dark.brand,
  },
])('resolves a reference when $when', ({ rules, brand }) => {
  expect(swatchTokens(theme(`.theme-dark { ${rules} }`, [accent]), 'dark').brand).toBe(brand)
})
