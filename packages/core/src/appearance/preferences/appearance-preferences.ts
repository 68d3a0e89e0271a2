import { isRecord, recordOf } from '../../lib/is-record.ts'
import { DEFAULT_THEME_ID } from '../themes/built-in-themes.ts'
import { isThemeId } from '../themes/theme-id.ts'
import type { StoredOptions, StoredOptionValue } from '../themes/theme-options.ts'
import { CODE_FONTS, isCjkChoice, UI_FONTS, type CjkChoice, type CodeFont, type UiFont } from './fonts.ts'

/** In pixels, ascending. The design is based on 14. */
export const FONT_SIZES = [12, 13, 14, 15, 16, 17, 18] as const
export const CONTENT_SIZES = [12, 13, 14, 15, 16, 17, 18, 19, 20] as const
export const CONTENT_LEADINGS = ['compact', 'regular', 'relaxed'] as const
export const DENSITIES = ['compact', 'regular', 'roomy'] as const

/** A person's appearance settings on this device. */
export interface AppearancePreferences {
  /** The id of a theme, which may no longer be installed. */
  theme: string
  /** The chosen values of theme options, by theme and option. */
  themeOptions: Readonly<Record<string, StoredOptions>>
  uiFont: UiFont
  uiCjkFont: CjkChoice
  fontSize: (typeof FONT_SIZES)[number]
  /** The font of written content. "ui" uses the interface's font. */
  contentFont: 'ui' | UiFont
  /** The Chinese, Japanese and Korean font of written content. "ui" uses the interface's. */
  contentCjkFont: 'ui' | CjkChoice
  /** The text size of written content. "ui" uses the interface's. */
  contentSize: 'ui' | (typeof CONTENT_SIZES)[number]
  contentLeading: (typeof CONTENT_LEADINGS)[number]
  codeFont: CodeFont
  density: (typeof DENSITIES)[number]
  reduceMotion: boolean
  highContrast: boolean
}

export const DEFAULT_APPEARANCE: AppearancePreferences = {
  theme: DEFAULT_THEME_ID,
  themeOptions: {},
  uiFont: 'inter',
  uiCjkFont: 'sans',
  fontSize: 14,
  contentFont: 'ui',
  contentCjkFont: 'ui',
  contentSize: 'ui',
  contentLeading: 'regular',
  codeFont: 'geist-mono',
  density: 'regular',
  reduceMotion: false,
  highContrast: false,
}

const MOST_THEMES = 40
const MOST_OPTIONS = 24
const OPTION_KEY = /^[a-z][a-z\d-]{0,47}$/

/** Checks only the value's type. `themeOptionValue` checks whether it fits its option. */
export function sanitizeOptionValue(value: unknown): StoredOptionValue | undefined {
  if (typeof value === 'boolean') return value
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined
  if (typeof value === 'string') return value.length <= 300 ? value : undefined
  if (!isRecord(value)) return undefined
  const colors = (['light', 'dark'] as const).flatMap((mode) => {
    const color = value[mode]
    return typeof color === 'string' && color.length <= 16 ? [[mode, color] as const] : []
  })
  return colors.length > 0 ? Object.fromEntries(colors) : undefined
}

export function sanitizeThemeOptions(value: unknown): Record<string, StoredOptions> {
  const themes = Object.entries(recordOf(value)).slice(0, MOST_THEMES)
  return Object.fromEntries(
    themes.flatMap(([theme, stored]) => {
      if (!isThemeId(theme) || !isRecord(stored)) return []
      const options = Object.entries(stored)
        .slice(0, MOST_OPTIONS)
        .flatMap(([key, entry]) => {
          const kept = OPTION_KEY.test(key) ? sanitizeOptionValue(entry) : undefined
          return kept === undefined ? [] : [[key, kept] as const]
        })
      return options.length > 0 ? [[theme, Object.fromEntries(options)] as const] : []
    }),
  )
}

const oneOf =
  <Value>(...lists: (readonly Value[])[]) =>
  (value: unknown): value is Value =>
    lists.some((list) => list.includes(value as Value))
const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean'

/** Reads the stored settings field by field, so that an invalid one resets only itself. */
export function sanitizeAppearance(value: unknown): AppearancePreferences {
  const stored = recordOf(value)
  const read = <Key extends keyof AppearancePreferences>(
    key: Key,
    isValid: (given: unknown) => given is AppearancePreferences[Key],
    formerKey?: string,
  ): AppearancePreferences[Key] => {
    const given = stored[key] ?? (formerKey && stored[formerKey])
    return isValid(given) ? given : DEFAULT_APPEARANCE[key]
  }
  return {
    theme: read('theme', isThemeId, 'style'),
    themeOptions: sanitizeThemeOptions(stored['themeOptions']),
    uiFont: read('uiFont', oneOf(UI_FONTS)),
    uiCjkFont: read('uiCjkFont', isCjkChoice, 'cjkFont'),
    fontSize: read('fontSize', oneOf(FONT_SIZES)),
    contentFont: read('contentFont', oneOf<'ui' | UiFont>(['ui'], UI_FONTS)),
    contentCjkFont: read('contentCjkFont', (given) => given === 'ui' || isCjkChoice(given)),
    contentSize: read('contentSize', oneOf<AppearancePreferences['contentSize']>(['ui'], CONTENT_SIZES)),
    contentLeading: read('contentLeading', oneOf(CONTENT_LEADINGS)),
    codeFont: read('codeFont', oneOf(CODE_FONTS)),
    density: read('density', oneOf(DENSITIES)),
    reduceMotion: read('reduceMotion', isBoolean),
    highContrast: read('highContrast', isBoolean),
  }
}

/** Whether all settings have their default value. */
export const isDefaultAppearance = (preferences: AppearancePreferences): boolean =>
  Object.entries(DEFAULT_APPEARANCE).every(([key, value]) =>
    key === 'themeOptions'
      ? Object.keys(preferences.themeOptions).length === 0
      : preferences[key as keyof AppearancePreferences] === value,
  )
