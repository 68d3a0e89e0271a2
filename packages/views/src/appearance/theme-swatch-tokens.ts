import { themeModeVariables } from '@quorvel/core/appearance/themes/theme-mode-variables.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import type { ThemeTokens } from '@quorvel/core/appearance/themes/theme-tokens-css.ts'
import { ownValue } from '@quorvel/core/lib/own-value.ts'

/**
 * The colours of the default theme, copied from tokens.css. They can't be read from the page, because it may use
 * another theme.
 */
export const THEME_SWATCH_BASE = {
  light: {
    'app-shell': 'oklch(0.951 0.0045 85)',
    'page-canvas': 'oklch(0.995 0.0015 85)',
    'surface-border': 'oklch(0.905 0.005 85)',
    foreground: 'oklch(0.235 0.02 268)',
    brand: 'oklch(0.495 0.205 264)',
    'surface-selected': 'oklch(0.957 0.017 264)',
    'muted-foreground': 'oklch(0.445 0.017 268)',
    surface: 'oklch(1 0 0)',
    warning: 'oklch(0.53 0.108 68)',
    info: 'oklch(0.495 0.205 264)',
    success: 'oklch(0.505 0.105 158)',
  },
  dark: {
    'app-shell': 'oklch(0.168 0.01 268)',
    'page-canvas': 'oklch(0.207 0.011 268)',
    'surface-border': 'oklch(0.302 0.013 268)',
    foreground: 'oklch(0.925 0.005 85)',
    brand: 'oklch(0.755 0.12 264)',
    'surface-selected': 'oklch(0.288 0.04 264)',
    'muted-foreground': 'oklch(0.755 0.009 268)',
    surface: 'oklch(0.238 0.012 268)',
    warning: 'oklch(0.815 0.115 78)',
    info: 'oklch(0.755 0.12 264)',
    success: 'oklch(0.775 0.12 158)',
  },
}

type Mode = 'light' | 'dark'
type SwatchTokens = (typeof THEME_SWATCH_BASE)[Mode]

const MOST_SUBSTITUTIONS = 4
/**
 * The maximum length of a resolved value. Variables that refer to each other several times could otherwise grow to
 * millions of characters.
 */
const MAX_LENGTH = 2000

/** Resolves references to the theme's own variables and colour options. Undefined when the value gets too long. */
export function resolveSwatchValue(
  value: string,
  theme: Pick<ThemeRecord, 'options'>,
  variables: Readonly<Record<string, string>>,
  mode: Mode,
  depth = 0,
): string | undefined {
  let resolved = ''
  let end = 0
  for (const { 0: reference, 1: name = '', index } of value.matchAll(/var\(--([a-z\d-]+)\)/g)) {
    const option = theme.options?.find(({ id }) => id === name)
    const own = depth < MOST_SUBSTITUTIONS ? ownValue(variables, name) : undefined
    const replacement =
      option?.type === 'color'
        ? option.default[mode]
        : own === undefined
          ? reference
          : resolveSwatchValue(own, theme, variables, mode, depth + 1)
    if (replacement === undefined) return undefined
    resolved += value.slice(end, index) + replacement
    if (resolved.length > MAX_LENGTH) return undefined
    end = index + reference.length
  }
  resolved += value.slice(end)
  return resolved.length > MAX_LENGTH ? undefined : resolved
}

const variablesOf = new WeakMap<object, ThemeTokens>()

/** Returns the main colours of a theme, so that it can be previewed without being applied. */
export function swatchTokens(theme: Pick<ThemeRecord, 'css' | 'options'>, mode: Mode): SwatchTokens {
  let modes = variablesOf.get(theme)
  if (!modes) {
    modes = themeModeVariables(theme.css)
    variablesOf.set(theme, modes)
  }
  const variables = modes[mode]
  const tokens = { ...THEME_SWATCH_BASE[mode] }
  for (const name of Object.keys(tokens) as (keyof SwatchTokens)[]) {
    const value = ownValue(variables, name)
    if (value !== undefined) tokens[name] = resolveSwatchValue(value, theme, variables, mode) ?? tokens[name]
  }
  return tokens
}
