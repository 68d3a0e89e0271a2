/*
 * Turns a theme's options and the user's stored choices into what the page needs: CSS variables
 * per mode, and attributes on the root element. Both go through one validating function, so a
 * stale or malformed stored value ends as the option's default instead of reaching the page.
 * Toggles and selects become attributes, headings nothing, and the other types variables.
 * Localised labels are resolved separately.
 */
import { clamp } from '../../lib/clamp.ts'
import { recordOf } from '../../lib/is-record.ts'
import { ownValue } from '../../lib/own-value.ts'
import type { ThemeOption, ThemeRecord, ThemeText } from './theme-record.ts'
import { isHexColor, isSafeFontValue, isSafeThemeValue, THEME_OPTION_ATTR_PREFIX } from './theme-values.ts'

/** The stored value of one option. A newer version of the theme may no longer support it. */
export type StoredOptionValue = boolean | number | string | { light?: string; dark?: string }
export type StoredOptions = Readonly<Record<string, StoredOptionValue>>

/**
 * Maps each option type to the type of its value. The generic overload below indexes it, so a
 * caller that has narrowed the option gets the matching type, such as the light and dark pair of a
 * colour.
 */
interface OptionValues {
  heading: ''
  toggle: boolean
  select: string
  'variable-select': string
  color: { light: string; dark: string }
  number: number
  slider: number
  text: string
  font: string
}
export type ThemeOptionValue = OptionValues[keyof OptionValues]

/** The stored value if it is valid for the option, otherwise the option's default. */
export function themeOptionValue<Option extends ThemeOption>(
  option: Option,
  stored: unknown,
): OptionValues[Option['type']]
export function themeOptionValue(option: ThemeOption, stored: unknown): ThemeOptionValue {
  switch (option.type) {
    case 'heading':
      return ''
    case 'toggle':
      return typeof stored === 'boolean' ? stored : option.default
    case 'select':
    case 'variable-select':
      // Returns a value only if it is still among the choices, so one that the theme has dropped
      // gives the default.
      return option.choices.find(({ value }) => value === stored)?.value ?? option.default
    case 'color': {
      // Each mode falls back on its own: a stored pair with only a valid dark colour keeps the
      // default light one.
      const { light, dark } = recordOf(stored)
      return {
        light: isHexColor(light) ? light : option.default.light,
        dark: isHexColor(dark) ? dark : option.default.dark,
      }
    }
    case 'number':
    case 'slider': {
      const { min = -Infinity, max = Infinity } = option
      // Numbers out of range move to the nearest bound, while NaN, infinities and other types give
      // the default, which is not clamped.
      return typeof stored === 'number' && Number.isFinite(stored) ? clamp(stored, min, max) : option.default
    }
    case 'text':
      return isSafeThemeValue(stored) ? stored : option.default
    default:
      return isSafeFontValue(stored) ? stored : option.default
  }
}

type WithOptions = Pick<ThemeRecord, 'options'>

/** The CSS variables that a theme's options set in each mode. */
export function themeOptionVariables(
  { options = [] }: WithOptions,
  chosen: StoredOptions = {},
): Record<'light' | 'dark', Record<string, string>> {
  // If two options shared an id, the later one would win when the entries become an object.
  const variables = options.flatMap((option): { name: string; light: string; dark: string }[] => {
    const name = `--${option.id}`
    const stored = ownValue(chosen, option.id)
    switch (option.type) {
      case 'heading':
      case 'toggle':
      case 'select':
        return []
      case 'color':
        return [{ name, ...themeOptionValue(option, stored) }]
      default: {
        // Only some option types have a unit. A value of 1.5 with rem gives "1.5rem", and without
        // a unit the bare number remains.
        const unit = 'unit' in option ? (option.unit ?? '') : ''
        const value = `${themeOptionValue(option, stored)}${unit}`
        return [{ name, light: value, dark: value }]
      }
    }
  })
  return {
    light: Object.fromEntries(variables.map(({ name, light }) => [name, light])),
    dark: Object.fromEntries(variables.map(({ name, dark }) => [name, dark])),
  }
}

/**
 * Attributes of the root element for switches and choices, used by selectors of the theme. Null removes the attribute.
 */
export function themeOptionAttributes(
  { options = [] }: WithOptions,
  chosen: StoredOptions = {},
): Record<string, string | null> {
  return Object.fromEntries(
    options.flatMap((option) => {
      if (option.type !== 'toggle' && option.type !== 'select') return []
      const value = themeOptionValue(option, ownValue(chosen, option.id))
      // A select gives its value and a switched-on toggle "on". A toggle that is off gives null
      // rather than being left out, so that an attribute set earlier gets removed.
      return [[THEME_OPTION_ATTR_PREFIX + option.id, typeof value === 'string' ? value : value ? 'on' : null]]
    }),
  )
}

/** A theme's text in the interface language, or in the closest available one. */
export function localizedText(text: ThemeText | undefined, locale: string): string {
  if (typeof text !== 'object') return text ?? ''
  const [language] = locale.split('-')
  // Finds a sibling of the locale: for zh-Hant, a text under zh-Hans is closer than English.
  const related = Object.keys(text).find((key) => key.startsWith(`${language}-`))
  // Since `??` passes over only missing entries, an empty text counts as a translation and ends
  // the search.
  return text[locale] ?? text[language!] ?? text[related ?? 'en'] ?? text['en'] ?? Object.values(text)[0] ?? ''
}
