/** The file with a skill's instructions. All other files are supporting files. */
export const SKILL_MD = 'SKILL.md'

const MEBIBYTE = 1024 * 1024
const MAX_FILE_BYTES = MEBIBYTE
const MAX_SUPPORTING_FILES = 512
const MAX_SUPPORTING_BYTES = 8 * MEBIBYTE
export const MAX_ARCHIVE_BYTES = 16 * MEBIBYTE

export type SkillArchiveError = 'empty' | 'missing_skill_md' | 'too_large' | 'too_many_files' | 'unreadable'

export interface ArchiveCandidate {
  /** Relative, with "/" as separator. */
  path: string
  size: number
}

export type MemberSelection<Candidate extends ArchiveCandidate = ArchiveCandidate> =
  | {
      ok: true
      members: Candidate[]
      skillMdPath: string
      /** The folder that contains SKILL.md, with a trailing "/". Empty for the root. */
      prefix: string
    }
  | { ok: false; error: SkillArchiveError }

const lastPart = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** Normalises a file's path within a skill. Undefined for an absolute path, or one that leads outside of the folder. */
export function normalizeRelPath(path: string): string | undefined {
  const normal = path.replaceAll('\\', '/').replace(/^(?:\.\/)+/, '')
  const isOutside = normal.startsWith('/') || /^[a-z]:/i.test(normal) || normal.split('/').includes('..')
  return normal === '' || isOutside ? undefined : normal
}

const licenses = new Set(['license', 'license.md', 'license.txt'])

/** Hidden files, files added by archive programs, and licences. Agents don't need them. */
export const isIgnoredArchiveEntry = (path: string): boolean =>
  path.split('/').some((part) => part === '' || part === '__MACOSX' || part.startsWith('.')) ||
  licenses.has(lastPart(path).toLowerCase())

const binaryExtensions = new Set(
  [
    'png jpg jpeg gif webp bmp tiff ico heic',
    'ttf otf woff woff2 eot',
    'zip gz tar bz2 7z rar',
    'pdf docx xlsx pptx doc xls ppt',
    'mp3 mp4 wav avi mov webm m4a flac',
    'exe dll so dylib class jar wasm',
    'db sqlite sqlite3 pyc',
  ].flatMap((line) => line.split(' ')),
)

/** Binary files are excluded, because skills can only contain text. */
export function isLikelyBinaryFilePath(path: string): boolean {
  const name = lastPart(path)
  const dot = name.lastIndexOf('.')
  return dot >= 0 && binaryExtensions.has(name.slice(dot + 1).toLowerCase())
}

export const isSkillMdPath = (path: string): boolean => lastPart(path).toLowerCase() === 'skill.md'

export const archiveEntryPrefix = (path: string): string => path.slice(0, path.lastIndexOf('/') + 1)

export const wrapperNameFromPrefix = (prefix: string): string => prefix.split('/').at(-2) ?? ''

/**
 * Selects a skill's files by path and size. Uses the same rules as the server's importer, so that nothing is uploaded
 * that it would reject or ignore.
 */
export function selectSkillArchiveMembers<Candidate extends ArchiveCandidate>(
  candidates: readonly Candidate[],
): MemberSelection<Candidate> {
  const refused = (error: SkillArchiveError) => ({ ok: false, error }) as const
  const usable = candidates.flatMap((candidate) => {
    const path = normalizeRelPath(candidate.path)
    return path === undefined || isIgnoredArchiveEntry(path) ? [] : { ...candidate, path }
  })
  if (usable.length === 0) return refused('empty')

  let root: Candidate | undefined
  for (const candidate of usable)
    if (isSkillMdPath(candidate.path) && (!root || candidate.path.length < root.path.length)) root = candidate
  if (!root) return refused('missing_skill_md')
  if (root.size > MAX_FILE_BYTES) return refused('too_large')

  const prefix = archiveEntryPrefix(root.path)
  const members: Candidate[] = []
  let count = 0
  let bytes = 0
  for (const candidate of usable) {
    const { path, size } = candidate
    if (!path.startsWith(prefix)) continue
    if (!isSkillMdPath(path)) {
      if (isLikelyBinaryFilePath(path) || size > MAX_FILE_BYTES) continue
      count += 1
      bytes += size
      if (count > MAX_SUPPORTING_FILES) return refused('too_many_files')
      if (bytes > MAX_SUPPORTING_BYTES) return refused('too_large')
    }
    members.push(candidate)
  }
  return { ok: true, members, skillMdPath: root.path, prefix }
}
