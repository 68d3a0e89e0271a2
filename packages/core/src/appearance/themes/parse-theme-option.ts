/*
 * Turns one untyped option entry of a theme manifest into a typed option. `parseThemeOption`
 * checks the id and label, then `optionKind` passes the entry to a check for its type. A string
 * result means failure at each of these levels and holds the end of a sentence, to which the
 * caller adds the option's id. Optional parts that are invalid are mostly dropped, while a missing
 * essential part rejects the option.
 */
import { isRecord } from '../../lib/is-record.ts'
import type { ThemeOption, ThemeOptionChoice, ThemeOptionKind, ThemeText } from './theme-record.ts'
import { isHexColor, isSafeFontValue, isSafeThemeValue } from './theme-values.ts'

/**
 * Further choices are cut off without an error.
 */
const MAX_CHOICES = 8
const OPTION_ID = /^[a-z][a-z\d-]{0,47}$/
const CHOICE_VALUE = /^[a-z\d][a-z\d-]{0,31}$/
const LOCALE_TAG = /^[a-z]{2,3}(?:-[A-Za-z\d]{2,8})*$/
/**
 * An empty unit passes, as do "px" and "%"; capitals and digits don't.
 */
const UNIT = /^(?:[a-z]{0,4}|%)$/

/** The trimmed text, if its length is between 1 and `most`. */
export function shortText(value: unknown, most: number): string | undefined {
  const text = typeof value === 'string' ? value.trim() : ''
  return text.length > 0 && text.length <= most ? text : undefined
}

/**
 * Accepts one text or a record of texts by locale. Entries with a bad locale tag or an unusable
 * text are left out, and if none remain the result is undefined, just as for a missing text.
 */
function themeText(value: unknown, most: number): ThemeText | undefined {
  if (!isRecord(value)) return shortText(value, most)
  const texts = Object.entries(value).flatMap(([locale, entry]) => {
    const text = shortText(entry, most)
    return text && LOCALE_TAG.test(locale) ? [[locale, text] as const] : []
  })
  return texts.length > 0 ? Object.fromEntries(texts) : undefined
}

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value)

/**
 * A single colour is used for both modes, so "#ff0000" becomes the same value for light and dark.
 */
function colorKind({ default: value }: Record<string, unknown>): ThemeOptionKind | string {
  const pair = isRecord(value) ? value : { light: value, dark: value }
  return isHexColor(pair['light']) && isHexColor(pair['dark'])
    ? { type: 'color', default: { light: pair['light'], dark: pair['dark'] } }
    : 'needs a hex default, or one for light and one for dark'
}

function numberKind(type: 'number' | 'slider', manifest: Record<string, unknown>): ThemeOptionKind | string {
  const { default: value, unit } = manifest
  // A bound or step that isn't a finite number is treated as if it were absent.
  const [min, max, step] = ['min', 'max', 'step'].map((name) => (isNumber(manifest[name]) ? manifest[name] : undefined))
  const hasRange = min !== undefined && max !== undefined
  const isValid =
    isNumber(value) &&
    (step === undefined || step > 0) &&
    (hasRange ? min < max : type === 'number') &&
    (unit === undefined || (typeof unit === 'string' && UNIT.test(unit)))
  if (!isValid)
    return type === 'slider'
      ? 'needs a numeric default, min and max and a unit of letters or %'
      : 'needs a numeric default and a unit of letters or %'
  return {
    type,
    default: value,
    ...(min !== undefined && { min }),
    ...(max !== undefined && { max }),
    ...(step !== undefined && { step }),
    ...(unit !== undefined && { unit }),
  }
}

function choiceKind(type: 'select' | 'variable-select', manifest: Record<string, unknown>): ThemeOptionKind | string {
  if (!Array.isArray(manifest['choices'])) return 'has an unknown type'
  // The cut comes before validation, so a ninth choice is dropped even if some of the first eight
  // turn out to be invalid.
  const choices = manifest['choices'].slice(0, MAX_CHOICES).flatMap((choice: unknown): ThemeOptionChoice[] => {
    if (!isRecord(choice)) return []
    const { value, swatch } = choice
    const label = themeText(choice['label'], 40)
    const isValid = type === 'select' ? typeof value === 'string' && CHOICE_VALUE.test(value) : isSafeThemeValue(value)
    if (!isValid || !label) return []
    return [{ value: value as string, label, ...(type === 'select' && isSafeThemeValue(swatch) && { swatch }) }]
  })
  if (choices.length < 2) return 'needs at least two valid choices'
  // A default that names no accepted choice falls back to the first one.
  const chosen = choices.find(({ value }) => value === manifest['default']) ?? choices[0]!
  return { type, default: chosen.value, choices }
}

/** Returns an error message if the manifest lacks a field that the type needs. */
function optionKind(manifest: Record<string, unknown>): ThemeOptionKind | string {
  const { type, default: value } = manifest
  switch (type) {
    case 'heading':
      return { type }
    case 'toggle':
      // Anything other than a literal true, such as "true" or 1, means off.
      return { type, default: value === true }
    case 'color':
      return colorKind(manifest)
    case 'number':
    case 'slider':
      return numberKind(type, manifest)
    case 'text':
      return isSafeThemeValue(value) ? { type, default: value } : 'needs a default CSS value'
    case 'font':
      return isSafeFontValue(value) ? { type, default: value } : 'needs a default font stack'
    case 'select':
    case 'variable-select':
      return choiceKind(type, manifest)
    default:
      return 'has an unknown type'
  }
}

/** Parses one option of a manifest, or returns an error message for the theme's author. */
export function parseThemeOption(manifest: Record<string, unknown>): ThemeOption | string {
  const { id } = manifest
  const label = themeText(manifest['label'], 60)
  if (typeof id !== 'string' || !OPTION_ID.test(id) || !label)
    return `Option ${JSON.stringify(id ?? '')} needs an id (a-z, 0-9, -) and a label`
  // The type's own fields are checked only once the id is valid, because the message quotes it.
  const kind = optionKind(manifest)
  if (typeof kind === 'string') return `Option "${id}" ${kind}`
  const description = themeText(manifest['description'], 200)
  return { id, label, ...(description && { description }), ...kind }
}
