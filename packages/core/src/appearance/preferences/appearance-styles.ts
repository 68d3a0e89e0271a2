import { ownValue } from '../../lib/own-value.ts'
import { themeOptionAttributes, themeOptionVariables } from '../themes/theme-options.ts'
import type { ThemeRecord } from '../themes/theme-record.ts'
import type { AppearancePreferences } from './appearance-preferences.ts'
import { cjkFontStack, CODE_FONT_FAMILIES, UI_FONT_FAMILIES } from './fonts.ts'

const BASE_SIZE = 14

/** Line heights for Latin and for Chinese, Japanese and Korean text. */
const LEADINGS: Record<AppearancePreferences['contentLeading'], readonly [latin: string, cjk: string] | null> = {
  compact: ['1.4', '1.55'],
  regular: null,
  relaxed: ['1.75', '1.9'],
}

const DENSITY_VARIABLES = [
  '--issue-row-height',
  '--issue-group-header-height',
  '--nav-item-height',
  '--nav-item-padding-y',
] as const

const DENSITY_VALUES: Record<AppearancePreferences['density'], readonly string[] | null> = {
  compact: ['2rem', '2.125rem', '1.75rem', '0.25rem'],
  regular: null,
  roomy: ['2.75rem', '2.875rem', '2.375rem', '0.5rem'],
}

export const densityVariables = (density: AppearancePreferences['density']): Record<string, string | null> =>
  Object.fromEntries(DENSITY_VARIABLES.map((name, index) => [name, DENSITY_VALUES[density]?.[index] ?? null]))

/** Variables of the root element. Null removes a variable, so that the theme's value or the default applies. */
export function appearanceRootVariables(preferences: AppearancePreferences): Record<string, string | null> {
  const { uiFont, uiCjkFont, fontSize, contentFont, contentCjkFont, contentSize, contentLeading } = preferences
  const [leading = null, cjkLeading = null] = LEADINGS[contentLeading] ?? []
  return {
    '--font-ui': uiFont === 'inter' ? null : UI_FONT_FAMILIES[uiFont],
    '--font-cjk': uiCjkFont === 'sans' ? null : cjkFontStack(uiCjkFont),
    '--font-content-latin': contentFont === 'ui' ? null : UI_FONT_FAMILIES[contentFont],
    '--font-content-cjk': contentCjkFont === 'ui' ? null : cjkFontStack(contentCjkFont),
    '--font-mono': CODE_FONT_FAMILIES[preferences.codeFont],
    '--font-scale': fontSize === BASE_SIZE ? null : String(fontSize / BASE_SIZE),
    '--content-scale': contentSize === 'ui' ? null : String(contentSize / BASE_SIZE),
    '--content-leading': leading,
    '--content-leading-cjk': cjkLeading,
    ...densityVariables(preferences.density),
  }
}

export const appearanceThemeAttributes = (
  theme: Pick<ThemeRecord, 'id' | 'options'>,
  preferences: AppearancePreferences,
): Record<string, string | null> => themeOptionAttributes(theme, ownValue(preferences.themeOptions, theme.id))

/** Has a higher specificity than the selectors with which themes set a mode's variables. */
const BOTH_MODES = ':root:is(.theme-light, .theme-dark)'

const rule = (selector: string, variables: Record<string, string>) =>
  `${selector} { ${Object.entries(variables)
    .map(([name, value]) => `${name}: ${value};`)
    .join(' ')} }`

/** The percentage of the text colour that is mixed into the background. */
const HIGH_CONTRAST = {
  '--muted-foreground': 80,
  '--faint-foreground': 62,
  '--border': 22,
  '--surface-border': 30,
  '--input': 40,
}

const highContrast = rule(
  BOTH_MODES,
  Object.fromEntries(
    Object.entries(HIGH_CONTRAST).map(([name, percent]) => [
      name,
      `color-mix(in oklab, var(--foreground) ${percent}%, var(--page-canvas))`,
    ]),
  ),
)

const reducedMotion =
  '*, ::before, ::after { animation-duration: 0.01ms !important; animation-iteration-count: 1 !important; ' +
  'transition-duration: 0.01ms !important; scroll-behavior: auto !important; }'

/** The person's settings as CSS rules that come after the theme's. */
export function appearanceStylesheet(
  theme: Pick<ThemeRecord, 'id' | 'options'>,
  preferences: AppearancePreferences,
): string {
  const { light, dark } = themeOptionVariables(theme, ownValue(preferences.themeOptions, theme.id))
  const hasVariables = Object.keys(light).length > 0
  return [
    hasVariables && rule(':root.theme-light', light),
    hasVariables && rule(':root.theme-dark', dark),
    preferences.highContrast && highContrast,
    preferences.reduceMotion && reducedMotion,
  ]
    .filter(Boolean)
    .join('\n')
}
