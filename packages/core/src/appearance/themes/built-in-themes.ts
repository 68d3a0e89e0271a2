import { POP_CSS } from './pop-css.ts'
import { POP_FRAME, POP_OPTIONS, POP_TOKENS } from './pop.ts'
import type { ThemeRecord } from './theme-record.ts'
import { themeTokensCss, type ThemeTokens } from './theme-tokens-css.ts'

export interface BuiltInTheme extends ThemeRecord {
  tokens: ThemeTokens
  frame?: Partial<ThemeTokens>
}

/** Gives a table of variables the same form as an installed theme has. */
export const builtInTheme = ({
  css = '',
  ...theme
}: Omit<BuiltInTheme, 'apiVersion' | 'css'> & { css?: string }): BuiltInTheme => ({
  apiVersion: 1,
  ...theme,
  css: [themeTokensCss(theme), css].filter(Boolean).join('\n\n'),
})

export const DEFAULT_THEME_ID = 'default'

const POP = builtInTheme({
  id: 'pop',
  name: 'Pop',
  tokens: POP_TOKENS,
  frame: { dark: POP_FRAME },
  options: POP_OPTIONS,
  css: POP_CSS,
})

/** In the order in which people are offered them. Their ids are reserved. */
// placeholder: three more themes, which come with the settings where people choose one
export const BUILT_IN_THEMES: readonly BuiltInTheme[] = [
  builtInTheme({ id: DEFAULT_THEME_ID, name: 'Default', tokens: { light: {}, dark: {} } }),
  POP,
]

export const findBuiltInTheme = (id: string): BuiltInTheme | undefined =>
  BUILT_IN_THEMES.find((theme) => theme.id === id)
