import { byCodeUnits } from '@quorvel/core/lib/by-code-units.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { app, shell } from 'electron'
import type { ThemeFile, ThemeFolderSnapshot, WriteThemeFolderResult } from '@quorvel/core/desktop/bridge.ts'
import {
  isSkippedName,
  isThemeFile,
  MAX_DEPTH,
  MAX_ENTRIES,
  MAX_FILES,
  MAX_THEME_BYTES,
  THEME_FILE,
  THEME_FOLDER_NAME,
  themeTooLarge,
} from '../shared/theme-folder.ts'
import { answer, broadcast } from './page-door.ts'
import { watchThemeFolder } from './theme-folder-watch.ts'

/** Gives pages access to the folder of custom themes. Each subfolder or zip file in it is one theme. */
export function setupThemeFolder(): void {
  const root = join(app.getPath('userData'), 'themes')
  let stopWatching: (() => void) | undefined

  answer('theme-folder:read', async () => {
    await mkdir(root, { recursive: true })
    // Starts watching before reading, so that no change in between is missed.
    stopWatching ??= watchThemeFolder(root, () => broadcast('theme-folder:changed', null))
    return readThemeFolder(root)
  })
  answer('theme-folder:open', async (name) => {
    await mkdir(root, { recursive: true })
    const error = await shell.openPath(isThemeFolderName(name) ? join(root, name) : root)
    return error ? { ok: false, error } : { ok: true }
  })
  answer('theme-folder:write', (value) => {
    const { name, files } = (value ?? {}) as Record<string, unknown>
    return writeThemeFolder(root, name, files)
  })
  app.on('will-quit', () => stopWatching?.())
}

type Entry = ThemeFolderSnapshot['entries'][number]

export async function readThemeFolder(root: string): Promise<ThemeFolderSnapshot> {
  await mkdir(root, { recursive: true })
  const names = (await readdir(root))
    .filter((name) => !isSkippedName(name))
    .toSorted(byCodeUnits)
    .slice(0, MAX_ENTRIES)
  const entries = await Promise.all(names.map((name) => readEntry(root, name)))
  return { path: root, entries: entries.filter((entry) => entry !== undefined) }
}

/** Returns the theme's files, or an error if it can't be read. Returns undefined for a file that is not a theme. */
export async function readEntry(root: string, name: string): Promise<Entry | undefined> {
  const path = join(root, name)
  try {
    const found = await stat(path)
    if (found.isDirectory()) return { folder: name, files: await readFolder(path) }
    if (!found.isFile() || !name.toLowerCase().endsWith('.zip')) return undefined
    if (found.size > MAX_THEME_BYTES) throw new Error(themeTooLarge)
    return { folder: name, files: [{ path: name, data: await readFile(path) }] }
  } catch (error) {
    return { folder: name, error: messageOf(error) }
  }
}

/** Throws at the first file that exceeds a limit, before reading it. */
export async function readFolder(folder: string): Promise<ThemeFile[]> {
  const files: ThemeFile[] = []
  let bytes = 0

  async function walk(inside: string, level: number) {
    for (const name of await readdir(join(folder, inside))) {
      if (isSkippedName(name)) continue
      const path = inside ? `${inside}/${name}` : name
      const found = await stat(join(folder, path)).catch((error: unknown) => {
        // A broken link is an error only if it is named like a theme file.
        if (THEME_FILE.test(path)) throw error
      })
      if (found?.isDirectory()) {
        if (level < MAX_DEPTH) await walk(path, level + 1)
      } else if (found?.isFile() && THEME_FILE.test(path)) {
        bytes += found.size
        if (bytes > MAX_THEME_BYTES || files.length >= MAX_FILES) throw new Error(themeTooLarge)
        files.push({ path, data: await readFile(join(folder, path)) })
      }
    }
  }

  await walk('', 0)
  return files
}

/** Fails if the theme exists, because that one may contain the user's own changes. */
export async function writeThemeFolder(root: string, name: unknown, files: unknown): Promise<WriteThemeFolderResult> {
  if (!isThemeFolderName(name) || !isTheme(files)) return { ok: false, reason: 'invalid' }
  const folder = join(root, name)
  try {
    await mkdir(root, { recursive: true })
    await mkdir(folder)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return { ok: false, reason: 'exists' }
    return { ok: false, reason: 'error', error: messageOf(error) }
  }
  try {
    for (const { path, data } of files) {
      await mkdir(dirname(join(folder, path)), { recursive: true })
      await writeFile(join(folder, path), data)
    }
    return { ok: true }
  } catch (error) {
    return { ok: false, reason: 'error', error: messageOf(error) }
  }
}

const isThemeFolderName = (name: unknown): name is string => typeof name === 'string' && THEME_FOLDER_NAME.test(name)

function isTheme(files: unknown): files is ThemeFile[] {
  return (
    Array.isArray(files) &&
    files.length >= 1 &&
    files.length <= MAX_FILES &&
    files.every(isThemeFile) &&
    files.reduce((bytes, file) => bytes + file.data.byteLength, 0) <= MAX_THEME_BYTES
  )
}
