/*
 * Builds the list of themes that ship with the client. Each one's variable tables pass through
 * `builtInTheme`, which generates the `css` string that installed themes carry directly, and
 * `findBuiltInTheme` then looks them up by id.
 */
import { BLUEPRINT_FRAME, BLUEPRINT_TOKENS } from './blueprint.ts'
import { MANUSCRIPT_TOKENS } from './manuscript.ts'
import { POP_CSS } from './pop-css.ts'
import { POP_FRAME, POP_OPTIONS, POP_TOKENS } from './pop.ts'
import { SALTMARSH_FRAME, SALTMARSH_TOKENS } from './saltmarsh.ts'
import type { ThemeRecord } from './theme-record.ts'
import { themeTokensCss, type ThemeTokens } from './theme-tokens-css.ts'

/**
 * The tables stay on the record beside the generated `css`, so that copy-theme.ts can print them
 * again in readable form.
 */
export interface BuiltInTheme extends ThemeRecord {
  tokens: ThemeTokens
  frame?: Partial<ThemeTokens>
  /** Rules that can't be expressed with variables. `css` contains them too. */
  ownCss?: string
}

/** Gives a built-in theme the same form as an installed one. */
export const builtInTheme = ({
  css,
  ...theme
}: Omit<BuiltInTheme, 'apiVersion' | 'css' | 'ownCss'> & { css?: string }): BuiltInTheme => ({
  apiVersion: 1,
  ...theme,
  ...(css && { ownCss: css }),
  css: [themeTokensCss(theme), css].filter(Boolean).join('\n\n'),
})

export const DEFAULT_THEME_ID = 'default'

/**
 * Only dark mode has a frame table here; the light frames depend on an option and are therefore
 * rules in `POP_CSS`.
 */
const POP = builtInTheme({
  id: 'pop',
  name: 'Pop',
  tokens: POP_TOKENS,
  frame: { dark: POP_FRAME },
  options: POP_OPTIONS,
  css: POP_CSS,
})

/** In display order. Installed themes can't use their ids. */
export const BUILT_IN_THEMES: readonly BuiltInTheme[] = [
  builtInTheme({ id: DEFAULT_THEME_ID, name: 'Default', tokens: { light: {}, dark: {} } }),
  POP,
  builtInTheme({ id: 'blueprint', name: 'Blueprint', tokens: BLUEPRINT_TOKENS, frame: BLUEPRINT_FRAME }),
  builtInTheme({ id: 'saltmarsh', name: 'Saltmarsh', tokens: SALTMARSH_TOKENS, frame: SALTMARSH_FRAME }),
  builtInTheme({ id: 'manuscript', name: 'Manuscript', tokens: MANUSCRIPT_TOKENS }),
]

export const findBuiltInTheme = (id: string): BuiltInTheme | undefined =>
  BUILT_IN_THEMES.find((theme) => theme.id === id)
