import type { ThemeFile } from '@quorvel/core/desktop/bridge.ts'

/** What counts as a theme in the theme folder. The pages judge the contents; these limits keep a wrong folder from being read. */
export const MAX_ENTRIES = 100
/** A theme may stand inside one folder, with its assets in folders of their own. */
export const MAX_DEPTH = 3
export const MAX_FILES = 64
/** Twice what a theme may have in characters, for texts whose characters take several bytes. */
export const MAX_THEME_BYTES = 2 * 1024 * 1024
export const DEBOUNCE_MS = 200

export const THEME_FILE =
  /^(?:(?:[^/]+\/)?(?:manifest\.json|theme\.css)|.+\.(?:woff2?|ttf|otf|png|jpe?g|webp|gif|avif|svg))$/i

/** Letters, digits, blanks, "-" and "_": no path, no hidden folder, and no ending that the system would run when it opens it. */
export const THEME_FOLDER_NAME = /^[\p{L}\p{N}][\p{L}\p{N}\p{M} _-]{0,63}$/u

export const SKIPPED: ReadonlySet<string> = new Set(['node_modules', '__MACOSX', 'Thumbs.db', 'desktop.ini'])

export const themeTooLarge = `A theme can be at most ${MAX_THEME_BYTES / 1024} KB and ${MAX_FILES} files`

export const isSkippedName = (name: string): boolean => name.startsWith('.') || SKIPPED.has(name)

/** Whether a file may be written into a theme: relative, and unable to leave its folder on any system. */
export function isThemeFile(value: unknown): value is ThemeFile {
  if (typeof value !== 'object' || value === null) return false
  const { path, data } = value as Record<string, unknown>
  return (
    typeof path === 'string' &&
    data instanceof Uint8Array &&
    THEME_FILE.test(path) &&
    !/[\\:]/.test(path) &&
    path.split('/').every((part) => part !== '' && part !== '.' && part !== '..')
  )
}
