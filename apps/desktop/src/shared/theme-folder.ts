import type { ThemeFile } from '@quorvel/core/desktop/bridge.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'

/**
 * The limits and naming rules of the theme folder. They keep the main process from reading unrelated large
 * folders. Pages validate the contents.
 */
export const MAX_ENTRIES = 100
/** A theme's files may be in one subfolder, and its assets in folders below that. */
export const MAX_DEPTH = 3
export const MAX_FILES = 64
/** Twice the maximum number of characters, because some characters take several bytes. */
export const MAX_THEME_BYTES = 2 * 1024 * 1024
export const DEBOUNCE_MS = 200

export const THEME_FILE =
  /^(?:(?:[^/]+\/)?(?:manifest\.json|theme\.css)|.+\.(?:woff2?|ttf|otf|png|jpe?g|webp|gif|avif|svg))$/i

/**
 * Letters, digits, spaces, "-" and "_". This excludes paths, hidden folders and extensions that the system would
 * execute.
 */
export const THEME_FOLDER_NAME = /^[\p{L}\p{N}][\p{L}\p{N}\p{M} _-]{0,63}$/u

export const SKIPPED: ReadonlySet<string> = new Set(['node_modules', '__MACOSX', 'Thumbs.db', 'desktop.ini'])

export const themeTooLarge = `A theme can be at most ${MAX_THEME_BYTES / 1024} KB and ${MAX_FILES} files`

export const isSkippedName = (name: string): boolean => name.startsWith('.') || SKIPPED.has(name)

/**
 * Whether a file may be written to a theme: its path must be relative and must not leave the theme's folder on any
 * system.
 */
export function isThemeFile(value: unknown): value is ThemeFile {
  const { path, data } = recordOf(value)
  return (
    typeof path === 'string' &&
    data instanceof Uint8Array &&
    THEME_FILE.test(path) &&
    !/[\\:]/.test(path) &&
    path.split('/').every((part) => part !== '' && part !== '.' && part !== '..')
  )
}
