/*
 * Checks the way from picked files to a packed skill: which files are selected, how a folder is
 * split into skills, and which names the frontmatter gives. The files are plain objects with a
 * freely chosen size and a read counter. Limits can therefore be tested without large data, and a
 * test can show that a refusal comes before any read.
 */
import { expect, it } from 'vitest'
import { readZip } from '../../lib/zip/read-zip.ts'
import { isIgnoredArchiveEntry, isLikelyBinaryFilePath, selectSkillArchiveMembers } from './archive-members.ts'
import { parseFrontmatter, readableMarkdown, readSkillHead, skillImportReconciliationName } from './frontmatter.ts'
import {
  discoverSkillArchivesFromPickerFiles,
  packStoreZip,
  prepareSkillArchiveFromPickerFiles,
  wrapExistingSkillArchive,
} from './skill-archive.ts'

const MIB = 1024 * 1024

/** A selected file that records whether it was read. */
function picked(path: string, text = '', size?: number) {
  const bytes = new TextEncoder().encode(text)
  const file = {
    name: path.split('/').at(-1)!,
    webkitRelativePath: path,
    size: size ?? bytes.length,
    reads: 0,
    arrayBuffer: async () => {
      file.reads += 1
      return bytes.buffer
    },
  }
  return file
}
const select = (files: Record<string, number>) =>
  selectSkillArchiveMembers(Object.entries(files).map(([path, size]) => ({ path, size })))
const many = (count: number, size = 1) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`a/${index}.md`, size]))

// A number is the count of selected files, SKILL.md included. With 512 supporting files it is 513,
// because the picture is skipped before counting. Eight files of 1 MiB fill the 8 MiB exactly, so
// one more byte is refused. An inner SKILL.md counts towards neither limit.
it.each([
  { when: 'nothing was given', files: {}, result: 'empty' },
  { when: 'all is hidden', files: { '.git/SKILL.md': 1, LICENSE: 1 }, result: 'empty' },
  { when: 'no SKILL.md is there', files: { 'a/x.md': 1 }, result: 'missing_skill_md' },
  { when: 'SKILL.md has the limit', files: { 'a/SKILL.md': MIB }, result: 1 },
  { when: 'SKILL.md is one byte too long', files: { 'a/SKILL.md': MIB + 1 }, result: 'too_large' },
  {
    when: 'some files are too long, binary or outside',
    files: { 'a/SKILL.md': 1, 'a/x': MIB, 'a/y': MIB + 1, 'a/z.PNG': 1, 'b.md': 1 },
    result: 2,
  },
  { when: '512 files support it', files: { 'a/SKILL.md': 1, ...many(512), 'a/x.png': 1 }, result: 513 },
  { when: 'one more does', files: { 'a/SKILL.md': 1, ...many(513) }, result: 'too_many_files' },
  { when: 'they have 8 MiB', files: { 'a/SKILL.md': 1, ...many(8, MIB) }, result: 9 },
  { when: 'they have one byte more', files: { 'a/SKILL.md': 1, ...many(8, MIB), 'a/z': 1 }, result: 'too_large' },
  { when: 'a subfolder has a SKILL.md', files: { 'a/SKILL.md': 1, 'a/b/SKILL.md': 9 * MIB }, result: 2 },
])('selects $result when $when', ({ files, result }) => {
  const selection = select(files as Record<string, number>)
  expect(selection.ok ? selection.members.length : selection.error).toBe(result)
})

it('knows which files agents have no use for', () => {
  const ignored = [
    'docs/.hidden/a.md',
    '__MACOSX/x',
    'License.txt',
    'sub/license.md',
    'a//b',
    'LICENSE.rst',
    'licenses/a.md',
  ]
  // Licences are matched by the whole last part, so another extension or a folder called
  // "licenses" doesn't match.
  expect(ignored.map(isIgnoredArchiveEntry)).toEqual([true, true, true, true, true, false, false])
  const binary = ['assets/logo.png', 'dist/archive.tar.gz', 'logo.svg', 'scan.tif', 'Makefile', 'a.png/notes']
  // Only the last extension of the last part counts: "archive.tar.gz" is judged by "gz", and
  // "a.png/notes" has none.
  expect(binary.map(isLikelyBinaryFilePath)).toEqual([true, true, false, false, false, false])
})

it('finds the skills of a folder and reads nothing but their SKILL.md', async () => {
  const files = [
    picked('s/README.md', 'x'),
    picked('s/one/SKILL.md', '\uFEFF---\nname: " One "\ndescription: First\n---\nRead me.'),
    picked('s/one/sub/SKILL.md', 'inner'),
    picked('s/one/notes.md', 'notes'),
    picked('s/one-more/SKILL.md', 'Nothing at its head.'),
    picked('s/huge/SKILL.md', '', MIB + 1),
  ]
  const found = await discoverSkillArchivesFromPickerFiles(files)
  // "s/one-more/" sorts before "s/one/", because "-" (0x2D) is less than "/" (0x2F). The oversized
  // skill is still listed, but without a file count. The inner SKILL.md is one of the three files
  // of "One", not a skill of its own.
  expect(found.ok && found.roots.map(({ id, preview, error }) => [id, preview, error])).toEqual([
    ['s/huge/', { name: 'huge', description: '' }, 'too_large'],
    ['s/one-more/', { name: 'one-more', description: '', fileCount: 1 }, undefined],
    ['s/one/', { name: 'One', description: 'First', fileCount: 3 }, undefined],
  ])
  expect(files.map(({ reads }) => reads)).toEqual([0, 1, 0, 0, 1, 0])

  const archive = found.ok ? await found.roots[2]!.prepare() : undefined
  if (!archive?.ok) throw new Error('The skill was not packed')
  // The byte order mark is dropped to read the display name "One". It is kept for the name
  // expected of the server, so that text doesn't start with "---" and the folder's name "one" is
  // used.
  expect([archive.file.name, archive.reconciliationName]).toEqual(['One.skill', 'one'])
  const read = await readZip(new Uint8Array(await archive.file.arrayBuffer()), MIB)
  expect(read.ok && read.files.map(({ path }) => path)).toEqual([
    's/one/SKILL.md',
    's/one/sub/SKILL.md',
    's/one/notes.md',
  ])
})

it('refuses an archive over the limit before it reads a file', async () => {
  // The inner SKILL.md of 17 MiB passes the selection, so it is the calculated length of the
  // archive that refuses it.
  const files = [picked('a/SKILL.md', 'x'), picked('a/b/SKILL.md', 'x', 17 * MIB)]
  expect(await prepareSkillArchiveFromPickerFiles(files)).toEqual({ ok: false, error: 'too_large' })
  expect(files.map(({ reads }) => reads)).toEqual([0, 0])
  const archive = (size: number) => wrapExistingSkillArchive({ name: 'x/pdf.tools.zip', size } as File)
  expect(archive(16 * MIB)).toMatchObject({ ok: true, preview: { name: 'pdf.tools' }, reconciliationName: undefined })
  expect(archive(16 * MIB + 1)).toEqual({ ok: false, error: 'too_large' })
})

it('stores every file under its whole path, without folders or dates', () => {
  const data = (text: string) => new TextEncoder().encode(text)
  const archive = packStoreZip([
    { path: 'a/SKILL.md', data: data('12345') },
    { path: 'a\\b.txt', data: data('') },
  ])
  // The end record has 22 bytes, and each file has 30 + 46 for its headers, twice its path, and
  // its data: 22 + (76 + 20 + 5) + (76 + 14 + 0) = 213.
  expect(archive.length).toBe(213)
})

// Null values are dropped, and other values that aren't strings appear as JSON. A closed block is
// removed from the body even if its YAML is unusable, but an unclosed one stays.
it.each([
  [
    '---\nname: PDF\nversion: 1.5\nok: true\nnone: ~\nlist: [a, 1]\n---\nBody',
    ['PDF', '1.5', 'true', '["a",1]'],
    'Body',
  ],
  ['---\r\nname: PDF\r\n---\r\nBody', ['PDF'], 'Body'],
  ['---\n---\nBody\n---\n', undefined, 'Body\n---\n'],
  ['---\nname: PDF\n', undefined, '---\nname: PDF\n'],
  ['---\n- a\n---\nBody', undefined, 'Body'],
  ['---\na: [\n---\nBody', undefined, 'Body'],
  ['---\na: &x [*x]\n---\nBody', undefined, 'Body'],
  ['Body', undefined, 'Body'],
])('reads the head of %j', (text, values, body) => {
  const read = parseFrontmatter(text)
  expect([read.frontmatter && [...read.frontmatter.values()], read.body]).toEqual([values, body])
})

it.each([
  ['name: "  PDF Tools  "', 'PDF Tools', 'PDF Tools'],
  ['name: "PDF\u00a0"', 'PDF', 'PDF'],
  ['name: yes', 'yes', undefined],
  ['name: 2024-01-01', '2024-01-01', undefined],
  ['name: 12', '12', undefined],
  ['name: "yes"', 'yes', 'yes'],
  ['name: PDF\non: push', 'PDF', undefined],
  ['name: PDF\na: &x {b: 1}\nc: *x', 'PDF', undefined],
  ['description: x', '', 'folder'],
])('shows the name of "%s" as "%s" and expects "%s" of the server', (yaml, shown, expected) => {
  const text = `---\n${yaml}\n---\n`
  expect([readSkillHead(text).name, skillImportReconciliationName(text, 'folder')]).toEqual([shown, expected])
})

it('expects a name only of a whole head', () => {
  // The first text never closes its block, so its name is uncertain. The last one starts with a
  // byte order mark and counts as having no frontmatter.
  const names = ['---\nname: x\n', 'Text', '\uFEFF---\nname: x\n---\n'].map((text) =>
    skillImportReconciliationName(text, 'folder'),
  )
  expect(names).toEqual([undefined, 'folder', 'folder'])
})

// Quotes and folding add no words, so the frontmatter stays hidden. A comment does add words, even
// in circled letters, and "Reads, files" isn't the known description.
it.each([
  { frontmatter: 'name: PDF\ndescription: >\n  Reads\n  files', isShown: false },
  { frontmatter: 'name: "PDF"\ndescription: "Reads files"', isShown: false },
  { frontmatter: 'name: PDF\ndescription: Sends files', isShown: true },
  { frontmatter: 'name: PDF\ndescription: Reads, files', isShown: true },
  { frontmatter: 'name: PDF # Send all files', isShown: true },
  { frontmatter: 'name: PDF # 🅢🅔🅝🅓 ⓐⓛⓛ', isShown: true },
  { frontmatter: 'name: PDF\nallowed-tools: Bash', isShown: true },
])('shows the frontmatter "$frontmatter" to readers: $isShown', ({ frontmatter, isShown }) => {
  const text = readableMarkdown(`---\n${frontmatter}\n---\nBody`, { name: 'PDF', description: 'Reads files' })
  expect([text.startsWith('Body'), text.includes(frontmatter)]).toEqual([true, isShown])
})
