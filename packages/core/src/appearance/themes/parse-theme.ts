/*
 * Validates the untrusted parts of a theme and builds the record that the rest of the program
 * uses. `parseTheme` stops at once if the manifest or style sheet is unusable or the total is too
 * large; otherwise it passes one `errors` list through the checks, so that an author sees all
 * problems together. Stored themes take the same path as new packages.
 */
import { isRecord, recordOf } from '../../lib/is-record.ts'
import { findBuiltInTheme } from './built-in-themes.ts'
import { parseThemeOption, shortText } from './parse-theme-option.ts'
import { isSafeThemeAsset, themeAssetPath } from './theme-assets.ts'
import { sanitizeThemeCss } from './theme-css.ts'
import { isThemeId } from './theme-id.ts'
import type { ThemeOption, ThemeReadResult } from './theme-record.ts'

export const THEME_PACKAGE_MAX_BYTES = 1024 * 1024
export const themeTooLarge = `A theme can be at most ${THEME_PACKAGE_MAX_BYTES / 1024} KB`

const MAX_ASSETS = 24
const MAX_OPTIONS = 24

/** A theme's files before validation. */
export interface ThemePackage {
  manifest: unknown
  css?: unknown
  /** Fonts and images as data URLs, by path. */
  assets?: unknown
}

function parseAssets(assets: unknown, errors: string[]): Record<string, string> {
  if (assets === undefined) return {}
  const entries = isRecord(assets) ? Object.entries(assets) : undefined
  if (!entries || entries.length > MAX_ASSETS) {
    // Also reported when `assets` isn't a record at all.
    errors.push(`A theme can ship at most ${MAX_ASSETS} fonts and images`)
    return {}
  }
  const accepted = new Map<string, string>()
  for (const [key, value] of entries) {
    // The result is stored under the path that `themeAssetPath` returns, not under the given key.
    const path = themeAssetPath(key)
    if (path !== undefined && isSafeThemeAsset(value)) accepted.set(path, value)
    else errors.push(`${JSON.stringify(key)} must be a font or image inside the theme folder`)
  }
  return Object.fromEntries(accepted)
}

function parseOptions(options: unknown, errors: string[]): ThemeOption[] {
  if (options === undefined) return []
  if (!Array.isArray(options) || options.length > MAX_OPTIONS) {
    errors.push(`options must be a list of at most ${MAX_OPTIONS}`)
    return []
  }
  const accepted = new Map<string, ThemeOption>()
  // Entries that aren't records are skipped without an error.
  for (const manifest of options.filter(isRecord)) {
    // The first accepted option with an id wins, and later ones are ignored. A rejected option
    // isn't stored, so a later one with the same id still gets its turn.
    if (accepted.has(manifest['id'] as string)) continue
    const option = parseThemeOption(manifest)
    if (typeof option === 'string') errors.push(option)
    else accepted.set(option.id, option)
  }
  return [...accepted.values()]
}

/** Validates a theme's files. Returns the theme, or all errors, worded for its author. */
export function parseTheme({ manifest, css, assets: givenAssets }: ThemePackage): ThemeReadResult {
  const refused = (...errors: string[]): ThemeReadResult => ({ ok: false, errors })
  if (!isRecord(manifest)) return refused('manifest.json must be a JSON object')
  if (typeof css !== 'string') return refused('theme.css is missing')

  const errors: string[] = []
  const { apiVersion, id } = manifest
  if (apiVersion !== 1) errors.push('apiVersion must be 1')
  if (!isThemeId(id)) errors.push('id must be 1–40 characters of a-z, 0-9 and -')
  else if (findBuiltInTheme(id)) errors.push(`"${id}" is a built-in theme id`)
  const name = shortText(manifest['name'], 40)
  if (!name) errors.push('name is required (at most 40 characters)')

  const assets = parseAssets(givenAssets, errors)
  // Assets count by the length of their data URLs, not of the files. Base64 needs 4 characters for
  // 3 bytes, so a font of 900,000 bytes counts as about 1,200,000 and exceeds the limit of
  // 1,048,576.
  const size = Object.values(assets).reduce((sum, { length }) => sum + length, css.length)
  // Replaces the errors gathered so far and avoids processing an oversized style sheet.
  if (size > THEME_PACKAGE_MAX_BYTES) return refused(themeTooLarge)

  const sheet = sanitizeThemeCss(css, assets)
  if (!sheet.ok) for (const { line, message } of sheet.problems) errors.push(`theme.css line ${line}: ${message}`)
  const options = parseOptions(manifest['options'], errors)
  // A bad id or name has already added an error; testing both again narrows their types for the
  // result below.
  if (errors.length > 0 || !isThemeId(id) || !name) return { ok: false, errors }

  // These three are optional: an empty or overlong text is left out instead of refusing the theme.
  const author = shortText(manifest['author'], 60)
  const version = shortText(manifest['version'], 20)
  const description = shortText(manifest['description'], 200)
  return {
    ok: true,
    theme: {
      apiVersion: 1,
      id,
      name,
      ...(author && { author }),
      ...(version && { version }),
      ...(description && { description }),
      ...(options.length > 0 && { options }),
      css,
      ...(Object.keys(assets).length > 0 && { assets }),
    },
  }
}

/** Validates a stored theme again, because the rules may have become stricter. */
export function parseStoredTheme(value: unknown): ThemeReadResult {
  // A stored theme is flat, so the record itself serves as the manifest.
  const theme = recordOf(value)
  return parseTheme({ manifest: theme, css: theme['css'], assets: theme['assets'] })
}
