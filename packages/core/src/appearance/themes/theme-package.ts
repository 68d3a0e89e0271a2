/*
 * Turns the files of a theme, or a zip archive of them, into a theme record or a list of error
 * messages. Archives are unpacked first and then take the same path as loose files: the manifest
 * is located, its folder becomes the root, and the style sheet and assets are gathered relative to
 * it before the parser judges them. The problems handled here come back as results, not
 * exceptions.
 */
import type { ThemeFile } from '../../desktop/bridge.ts'
import { toBase64 } from '../../lib/base64.ts'
import { readZip, type ZipProblem } from '../../lib/zip/read-zip.ts'
import { parseTheme, THEME_PACKAGE_MAX_BYTES, themeTooLarge, type ThemePackage } from './parse-theme.ts'
import type { ThemeReadResult } from './theme-record.ts'

const MANIFEST = 'manifest.json'

const ASSET_TYPES = new Map([
  ['woff2', 'font/woff2'],
  ['woff', 'font/woff'],
  ['ttf', 'font/ttf'],
  ['otf', 'font/otf'],
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['webp', 'image/webp'],
  ['gif', 'image/gif'],
  ['avif', 'image/avif'],
  ['svg', 'image/svg+xml'],
])

const archiveErrors: Record<ZipProblem, string> = {
  not_a_zip: 'Not a zip file',
  damaged: 'The zip file is damaged',
  encrypted: 'Encrypted zip files are not supported',
  too_large: `The theme is larger than ${THEME_PACKAGE_MAX_BYTES / 1024} KB`,
  unsupported_compression: 'The zip file uses an unsupported compression method',
}

/** Hidden files, files that macOS adds to archives, and documentation. */
const isIgnored = (path: string) => /(?:^|\/)(?:\.|__macosx\/|(?:readme|license)[^/]*$)/i.test(path)

/** Finds the files of a theme, which may be in a subfolder. Returns an error message if one is missing. */
export function readThemeFiles(given: readonly ThemeFile[]): ThemePackage | string {
  // Ignored files go first, so that a manifest inside a __MACOSX folder can't be taken for the
  // theme's own.
  const files = given.filter(({ path }) => !isIgnored(path))
  const manifestFile = files.find(({ path }) => path === MANIFEST || path.endsWith(`/${MANIFEST}`))
  if (!manifestFile) return 'manifest.json is missing'
  // Paths count from the manifest's folder: my-theme/manifest.json gives my-theme/, and a manifest
  // at the top gives an empty root, which every path starts with.
  const root = manifestFile.path.slice(0, -MANIFEST.length)

  let manifest: unknown
  try {
    manifest = JSON.parse(new TextDecoder().decode(manifestFile.data))
  } catch {
    return 'manifest.json is not valid JSON'
  }
  const sheet = files.find(({ path }) => path === `${root}theme.css`)
  const assets = files.flatMap(({ path, data }) => {
    const type = ASSET_TYPES.get(path.slice(path.lastIndexOf('.') + 1).toLowerCase())
    // Files of another type or outside the root are dropped without an error. With the root
    // my-theme/, the file my-theme/img/a.png is stored under img/a.png.
    return type && path.startsWith(root)
      ? [[path.slice(root.length), `data:${type};base64,${toBase64(data)}`] as const]
      : []
  })
  return { manifest, css: sheet && new TextDecoder().decode(sheet.data), assets: Object.fromEntries(assets) }
}

export function themeFromFiles(files: readonly ThemeFile[]): ThemeReadResult {
  const parts = readThemeFiles(files)
  return typeof parts === 'string' ? { ok: false, errors: [parts] } : parseTheme(parts)
}

const isArchive = (name: string) => /\.zip$/i.test(name)

export async function themeFromArchive(bytes: Uint8Array): Promise<ThemeReadResult> {
  const archive = await readZip(bytes, THEME_PACKAGE_MAX_BYTES)
  return archive.ok ? themeFromFiles(archive.files) : { ok: false, errors: [archiveErrors[archive.problem]] }
}

/** Reads one entry of the themes folder: an archive or the files of a subfolder. */
export async function themeFromFolderFiles(files: readonly ThemeFile[]): Promise<ThemeReadResult> {
  const [first] = files
  return first && files.length === 1 && isArchive(first.path) ? themeFromArchive(first.data) : themeFromFiles(files)
}

/** Reads the files that a person selected: an archive, or the files of a folder. */
export async function readThemePackage(picked: readonly File[]): Promise<ThemeReadResult> {
  // Sizes are added up before any file is read, so a selection over the limit is never loaded into
  // memory.
  if (picked.reduce((sum, { size }) => sum + size, 0) > THEME_PACKAGE_MAX_BYTES)
    return { ok: false, errors: [themeTooLarge] }
  const files = await Promise.all(
    picked.map(async (file) => ({
      path: file.webkitRelativePath || file.name,
      data: new Uint8Array(await file.arrayBuffer()),
    })),
  )
  const [first] = files
  // A single file counts as an archive by its name alone. An empty selection goes on as a folder
  // and ends in the error about the missing manifest.
  return first && files.length === 1 && isArchive(picked[0]!.name)
    ? themeFromArchive(first.data)
    : themeFromFiles(files)
}
