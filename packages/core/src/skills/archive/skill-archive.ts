import { byCodeUnits } from '../../lib/by-code-units.ts'
import { writeZip } from '../../lib/zip/write-zip.ts'
import {
  CENTRAL_FILE_HEADER,
  END_OF_CENTRAL_DIRECTORY,
  LOCAL_FILE_HEADER,
  type ZipFile,
} from '../../lib/zip/zip-format.ts'
import {
  archiveEntryPrefix,
  type ArchiveCandidate,
  isIgnoredArchiveEntry,
  isSkillMdPath,
  MAX_ARCHIVE_BYTES,
  type MemberSelection,
  normalizeRelPath,
  selectSkillArchiveMembers,
  type SkillArchiveError,
  wrapperNameFromPrefix,
} from './archive-members.ts'
import { readSkillHead, skillImportReconciliationName } from './frontmatter.ts'

const CONTENT_TYPE = 'application/zip'

/** A file from a folder picker. */
export type PickedFile = Pick<File, 'name' | 'size' | 'webkitRelativePath' | 'arrayBuffer'>

/** Information about a skill before its upload. */
export interface SkillPreview {
  name: string
  description: string
  /** Undefined for an archive, which isn't opened on the client. */
  fileCount?: number
}

type PickedCandidate = ArchiveCandidate & { file: PickedFile }

type Failure = { ok: false; error: SkillArchiveError }

export type PreparedArchive =
  | {
      ok: true
      file: File
      /** The skill's future name. Undefined if it isn't certain. */
      reconciliationName: string | undefined
      preview: SkillPreview
    }
  | Failure

export interface DiscoveredRoot {
  id: string
  preview: SkillPreview
  error: SkillArchiveError | undefined
  prepare: () => Promise<PreparedArchive>
}

export type Discovery = { ok: true; roots: DiscoveredRoot[] } | Failure

const refused = (error: SkillArchiveError): Failure => ({ ok: false, error })

/** The file's path, starting with the name of the selected folder. */
const pickerRelativePath = ({ webkitRelativePath, name }: PickedFile): string | undefined =>
  normalizeRelPath(webkitRelativePath || name)

const readBytes = async (file: PickedFile) => new Uint8Array(await file.arrayBuffer())

const withoutMark = (bytes: Uint8Array) => new TextDecoder().decode(bytes)
const withMark = (bytes: Uint8Array) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes)

const stripArchiveExtension = (name: string) => name.replace(/\.(?:skill|zip)$/i, '')

/** Replaces characters that aren't allowed in file names on some systems. */
const sanitizeArchiveBasename = (name: string) =>
  name
    .replaceAll(/[^\p{L}\p{M}\p{N}._-]+/gu, '-')
    .replaceAll(/^[.-]+|[.-]+$/g, '')
    .slice(0, 80) || 'skill'

export const packStoreZip = (entries: readonly ZipFile[]): Uint8Array<ArrayBuffer> =>
  writeZip(entries.map(({ path, data }) => ({ path: path.replaceAll('\\', '/'), data })))

const archiveLength = (members: readonly ArchiveCandidate[]): number =>
  members.reduce(
    (sum, { path, size }) =>
      sum + LOCAL_FILE_HEADER.size + CENTRAL_FILE_HEADER.size + 2 * new TextEncoder().encode(path).length + size,
    END_OF_CENTRAL_DIRECTORY.size,
  )

async function buildPreparedArchive({
  members,
  skillMdPath,
  prefix,
}: Extract<MemberSelection<PickedCandidate>, { ok: true }>): Promise<PreparedArchive> {
  // Checked before any file is read, because files may be huge.
  if (archiveLength(members) > MAX_ARCHIVE_BYTES) return refused('too_large')
  const entries: ZipFile[] = []
  for (const { path, file } of members) entries.push({ path, data: await readBytes(file) })
  const skillMd = entries.find(({ path }) => path === skillMdPath)?.data ?? new Uint8Array()

  const wrapper = wrapperNameFromPrefix(prefix)
  const head = readSkillHead(withoutMark(skillMd))
  const name = head.name || wrapper || 'skill'
  const archive = packStoreZip(entries)
  // Checked again, because files can grow between selection and reading.
  if (archive.length > MAX_ARCHIVE_BYTES) return refused('too_large')
  const baseName = sanitizeArchiveBasename(name)
  return {
    ok: true,
    file: new File([archive], `${baseName}.skill`, { type: CONTENT_TYPE }),
    reconciliationName: skillImportReconciliationName(withMark(skillMd), (wrapper || baseName).trim()),
    preview: { name, description: head.description, fileCount: entries.length },
  }
}

/** Determines the path of each selected file. Files without a path and duplicates are left out. */
function candidatesOf(files: readonly PickedFile[]): PickedCandidate[] {
  const byPath = new Map<string, PickedCandidate>()
  for (const file of files) {
    const path = pickerRelativePath(file)
    if (path !== undefined && !byPath.has(path)) byPath.set(path, { path, size: file.size, file })
  }
  return [...byPath.values()]
}

async function packCandidates(candidates: readonly PickedCandidate[]): Promise<PreparedArchive> {
  const selection = selectSkillArchiveMembers(candidates)
  return selection.ok ? buildPreparedArchive(selection) : selection
}

/** Creates an archive from the files of one skill. */
export const prepareSkillArchiveFromPickerFiles = (files: readonly PickedFile[]): Promise<PreparedArchive> =>
  packCandidates(candidatesOf(files))

/** The folders that contain a skill. A skill folder inside another one belongs to the outer skill. */
function rootPrefixes(candidates: readonly PickedCandidate[]): string[] {
  const prefixes = new Set(
    candidates
      .filter(({ path }) => isSkillMdPath(path) && !isIgnoredArchiveEntry(path))
      .map(({ path }) => archiveEntryPrefix(path)),
  )
  const roots: string[] = []
  // After sorting, a folder is directly followed by the folders inside it.
  for (const prefix of [...prefixes].toSorted(byCodeUnits)) {
    const last = roots.at(-1)
    if (last === undefined || !prefix.startsWith(last)) roots.push(prefix)
  }
  return roots
}

/** Groups files by skill folder in a single pass. */
function groupByRoot(candidates: readonly PickedCandidate[], roots: readonly string[]): Map<string, PickedCandidate[]> {
  const groups = new Map(roots.map((root) => [root, [] as PickedCandidate[]]))
  for (const candidate of candidates) {
    let end = 0
    let group = groups.get('')
    while (!group && (end = candidate.path.indexOf('/', end) + 1) > 0) group = groups.get(candidate.path.slice(0, end))
    group?.push(candidate)
  }
  return groups
}

async function discoverRoot(prefix: string, candidates: readonly PickedCandidate[]): Promise<DiscoveredRoot> {
  const fallback = wrapperNameFromPrefix(prefix) || 'skill'
  const selection = selectSkillArchiveMembers(candidates)
  const failed = (error: SkillArchiveError, fileCount?: number): DiscoveredRoot => ({
    id: prefix || '.',
    preview: { name: fallback, description: '', ...(fileCount !== undefined && { fileCount }) },
    error,
    prepare: async () => refused(error),
  })
  if (!selection.ok) return failed(selection.error)
  const fileCount = selection.members.length
  const skillMd = selection.members.find(({ path }) => path === selection.skillMdPath)
  try {
    const { name, description } = readSkillHead(skillMd ? withoutMark(await readBytes(skillMd.file)) : '')
    return {
      id: prefix || '.',
      preview: { name: name || fallback, description, fileCount },
      error: undefined,
      prepare: () => packCandidates(candidates),
    }
  } catch {
    return failed('unreadable', fileCount)
  }
}

/** Finds the skills in a selected folder. Only reads the SKILL.md of each. */
export async function discoverSkillArchivesFromPickerFiles(files: readonly PickedFile[]): Promise<Discovery> {
  if (files.length === 0) return refused('empty')
  const candidates = candidatesOf(files)
  const prefixes = rootPrefixes(candidates)
  if (prefixes.length === 0) return refused('missing_skill_md')
  const roots: DiscoveredRoot[] = []
  for (const [prefix, group] of groupByRoot(candidates, prefixes)) roots.push(await discoverRoot(prefix, group))
  return { ok: true, roots }
}

/** Archives are uploaded unchanged. The server validates their contents. */
export function wrapExistingSkillArchive(file: File): PreparedArchive {
  if (file.size > MAX_ARCHIVE_BYTES) return refused('too_large')
  const name = stripArchiveExtension(file.name.replaceAll('\\', '/').split('/').at(-1) ?? '') || 'skill'
  return { ok: true, file, reconciliationName: undefined, preview: { name, description: '' } }
}
