/*
 * Runs reading, writing and watching of the theme folder against real files in a temporary root
 * that is new for each test. `put` fills the root, and `read` reduces the result to short lists
 * that can be compared. Sizes and waiting times are derived from the shared limits, so the tests
 * follow when those change.
 */
import { mkdir, mkdtemp, readdir, readFile, rename, rm, symlink, truncate, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { DEBOUNCE_MS, MAX_FILES, MAX_THEME_BYTES, themeTooLarge } from '../shared/theme-folder.ts'
import { watchThemeFolder } from './theme-folder-watch.ts'
import { readThemeFolder, writeThemeFolder } from './theme-folder.ts'

let root: string
beforeEach(async () => (root = await mkdtemp(join(tmpdir(), 'quorvel-'))))
afterEach(() => rm(root, { recursive: true }))

/**
 * The text defaults to the path, for files whose content doesn't matter.
 */
async function put(path: string, text = path) {
  await mkdir(dirname(join(root, path)), { recursive: true })
  await writeFile(join(root, path), text)
}
/**
 * Each entry becomes its folder's name followed by its error or its sorted paths, so the order of
 * files on disk has no influence.
 */
const read = async (folder = root) =>
  (await readThemeFolder(folder)).entries.map((entry) =>
    'error' in entry ? [entry.folder, entry.error] : [entry.folder, ...entry.files.map(({ path }) => path).toSorted()],
  )

it('reads every theme, and only what belongs to one', async () => {
  await put('b/theme.css')
  await put('b/fonts/deep/a.woff2')
  // Four folders down is too deep, while `fonts/deep` above, at two, is still read.
  await put('b/1/2/3/4/too-deep.png')
  await put('b/notes.txt')
  await put('b/.git/logo.png')
  await put('A.ZIP')
  await put('.hidden/theme.css')
  await put('readme.txt')
  // Hidden inside `elsewhere`, which therefore has no files of its own, but readable through the
  // link `linked`.
  await put('elsewhere/.kept/manifest.json')
  await symlink(join(root, 'elsewhere/.kept'), join(root, 'linked'))
  expect(await read()).toEqual([
    ['A.ZIP', 'A.ZIP'],
    ['b', 'fonts/deep/a.woff2', 'theme.css'],
    ['elsewhere'],
    ['linked', 'manifest.json'],
  ])
  // A root that doesn't exist counts as empty and is no error.
  expect(await read(join(root, 'new'))).toEqual([])
})

it('names a theme that is too large, and reads the others', async () => {
  // `full` has exactly the permitted number of files, as `notes.txt` doesn't count. `many` has the
  // same images plus `theme.css`, which is one too many.
  for (let i = 0; i < MAX_FILES; i++) await put(`full/${i}.png`, '')
  await put('full/notes.txt')
  await put('many/theme.css')
  for (let i = 0; i < MAX_FILES; i++) await put(`many/${i}.png`, '')
  await put('heavy/theme.css')
  // Extends the file to one byte over the limit without having to write that much data.
  await truncate(join(root, 'heavy/theme.css'), MAX_THEME_BYTES + 1)
  await put('heavy.zip')
  await truncate(join(root, 'heavy.zip'), MAX_THEME_BYTES + 1)
  const entries = await read()
  expect(entries.filter(([, problem]) => problem === themeTooLarge).map(([name]) => name)).toEqual([
    'heavy',
    'heavy.zip',
    'many',
  ])
  // The name of the folder plus `MAX_FILES` paths.
  expect(entries.find(([name]) => name === 'full')).toHaveLength(MAX_FILES + 1)
})

const data = new TextEncoder().encode('{}')
it('writes a new theme and never touches an existing one', async () => {
  const files = [
    { path: 'manifest.json', data },
    { path: 'assets/a.png', data },
  ]
  expect(await writeThemeFolder(root, 'my-theme', files)).toEqual({ ok: true })
  expect(await readFile(join(root, 'my-theme/assets/a.png'), 'utf8')).toBe('{}')
  // Uses a different file, so that the final `read` would show it if the two themes had been
  // merged.
  expect(await writeThemeFolder(root, 'my-theme', [{ path: 'theme.css', data }])).toEqual({
    ok: false,
    reason: 'exists',
  })
  expect(await read()).toEqual([['my-theme', 'assets/a.png', 'manifest.json']])
})

const css = { path: 'theme.css', data }
it.each<{ what: string; name?: unknown; files?: unknown }>([
  { what: 'a name that climbs out', name: '..' },
  { what: 'a name with a path', name: 'a/b' },
  { what: 'a hidden name', name: '.a' },
  { what: 'no name', name: undefined },
  { what: 'no files', files: [] },
  { what: 'too many files', files: Array.from({ length: MAX_FILES + 1 }, () => css) },
  { what: 'too many bytes', files: [{ ...css, data: new Uint8Array(MAX_THEME_BYTES + 1) }] },
  { what: 'text for bytes', files: [{ ...css, data: '{}' }] },
  ...['../a.png', 'a/../../a.png', '/a.png', 'a//a.png', './a.png', 'a\\..\\..\\a.png', 'c:a.png', 'run.sh'].map(
    (path) => ({ what: path, files: [{ path, data }] }),
  ),
])('refuses to write $what', async (request) => {
  // Each case replaces only what it tests. An explicit `name: undefined` also overrides the
  // default, which makes the "no name" case work.
  const { name, files } = { name: 'a', files: [css], ...request }
  expect(await writeThemeFolder(root, name, files)).toEqual({ ok: false, reason: 'invalid' })
  // A refusal must leave nothing behind, not even an empty folder.
  expect(await readdir(root)).toEqual([])
})

it('reports each burst of changes once, also in themes that are new or linked in', async () => {
  const home = await mkdtemp(join(tmpdir(), 'quorvel-'))
  onTestFinished(() => rm(home, { recursive: true }))
  await writeFile(join(home, 'theme.css'), 'a')
  // The real folder lies outside the root, so its changes are only noticed if the link is
  // followed.
  await symlink(home, join(root, 'linked'))

  let changes = 0
  const stop = watchThemeFolder(root, () => {
    changes++
  })
  onTestFinished(stop)
  // The watchers start asynchronously. The interval must be longer than the debounce delay, or the changes would never
  // settle.
  await vi.waitFor(
    async () => {
      // Writes again until the first report arrives, then stops, so that the count stays at 1.
      if (changes === 0) await writeFile(join(home, 'theme.css'), 'b')
      expect(changes).toBe(1)
    },
    { interval: DEBOUNCE_MS * 2 },
  )

  // The first save creates a theme and the second changes it, which needs a watcher that didn't
  // exist at the start.
  const saves = [
    () => put('new/theme.css'),
    () => put('new/theme.css', 'again'),
    // Many editors save by writing a new file and renaming it over the old one.
    async () => {
      await writeFile(join(home, 'draft'), 'c')
      await rename(join(home, 'draft'), join(home, 'theme.css'))
    },
    () => writeFile(join(home, 'theme.css'), 'd'),
  ]
  for (const [done, save] of saves.entries()) {
    await save()
    // The setup already caused one report and `done` starts at 0, so the first save must bring the
    // count to 2 and the fourth to 5.
    await vi.waitFor(() => expect(changes).toBe(done + 2))
  }
})
