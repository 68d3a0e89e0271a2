/*
 * Keeps a workspace's skills and their version history, and shapes them for clients. createSkill
 * and saveSkill check the name and the file paths, write the skill, and then copy its new state
 * into a version record, all inside one store commit. skillFromFiles turns unpacked archives into
 * input for them. Refusals are raised through refuse, except that skillFromFiles returns its
 * reason to the caller.
 */
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { atLeast, type Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import type { Store } from '../engine/store.ts'
import { change, insert } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import {
  selectSkillArchiveMembers,
  type SkillArchiveError,
  wrapperNameFromPrefix,
} from '@quorvel/core/skills/archive/archive-members.ts'
import { readSkillHead, skillImportReconciliationName } from '@quorvel/core/skills/archive/frontmatter.ts'

export interface SkillFile {
  path: string
  content: string
}

export interface StoredSkill extends Stored {
  workspace_id: string
  owner_id: string
  name: string
  description: string
  /** The complete text of SKILL.md. */
  content: string
  files: SkillFile[]
  /** The source of an imported skill. Undefined if it was written here. */
  origin?: { type: string; provider?: string; runtime_id?: string; source_url?: string }
  /**
   * Starts at 1 and goes up by one with each stored change. It is separate from the record's
   * revision, which showSummary leaves out.
   */
  version: number
}
export const skills = records<StoredSkill>('skill')

interface StoredSkillVersion extends Stored {
  parent_id: string
  /**
   * The user who made this save, who can be an admin and not the skill's owner.
   */
  owner_id: string
  version: number
  source: string
  restored_from_version?: number
  content: string
  files: SkillFile[]
}
export const skillVersions = records<StoredSkillVersion>('skill_version', 'version')

/**
 * Carries only the id, not the changed skill. createSkill passes 'created' for skill:created;
 * saveSkill uses the default.
 */
export const skillNews = ({ id }: StoredSkill, verb = 'updated') => [
  { type: `skill:${verb}`, payload: { skill_id: id } },
]

/**
 * Links lead from the skill to its labels. Sorting ignores case, so "alpha" comes before "Beta".
 */
const labelsOf = (store: Store, id: string) =>
  store.db.all<{ id: string; name: string; color: string }>(
    `SELECT id, records.document ->> 'name' AS name, records.document ->> 'color' AS color FROM links JOIN records ON records.id = to_id
     WHERE links.kind = 'skill_label' AND from_id = ? ORDER BY name COLLATE NOCASE`,
    [id],
  )

/**
 * The owner goes out as created_by. Content and files are left out here, and showSkill adds them
 * again.
 */
export const showSummary = ({ store }: Pick<Call, 'store'>, skill: StoredSkill) => ({
  ...without(skill, 'owner_id', 'content', 'files', 'revision'),
  created_by: skill.owner_id,
  labels: labelsOf(store, skill.id),
})

/** Files are identified by path. Their ids change with every save. */
export const showSkill = (call: Pick<Call, 'store'>, skill: StoredSkill): Skill => ({
  ...showSummary(call, skill),
  content: skill.content,
  files: skill.files.map((file) => ({ id: `${skill.id}:${skill.revision}:${file.path}`, ...file })),
})

export const mayEdit = (call: Call, { owner_id }: StoredSkill): boolean =>
  atLeast(call, 'admin') || owner_id === call.userId

/**
 * Ignores case and outer spaces in the given name, so " Slow-Phones " finds slow-phones.
 */
export const withName = ({ store, workspace }: Call, name: string): StoredSkill | undefined =>
  skills
    .list(store, { workspaceId: workspace.id })
    .find((skill) => skill.name.toLowerCase() === name.trim().toLowerCase())

/**
 * The id is that of the skill being saved, which may keep its own name or change its case. Without
 * an id, as in createSkill, any match is refused.
 */
function checkName(call: Call, name: string, id?: string) {
  const other = withName(call, name)
  if (other && other.id !== id)
    refuse(409, `A skill named "${name}" already exists in this workspace.`, {
      code: 'skill_name_conflict',
      reason: `A skill named "${name}" already exists in this workspace.`,
    })
}

/**
 * Must run after the skill is written, because it copies the version number and texts from the
 * record it is given.
 */
function keepVersion(call: Call, skill: StoredSkill, source: string, restored?: number) {
  insert(call, skillVersions, {
    parent_id: skill.id,
    owner_id: call.userId,
    version: skill.version,
    source,
    ...(restored !== undefined && { restored_from_version: restored }),
    content: skill.content,
    files: skill.files,
  })
}

export type SkillInput = Pick<StoredSkill, 'name'> &
  Partial<Pick<StoredSkill, 'description' | 'content' | 'files' | 'origin'>>

/**
 * JSON quoting keeps quotes, colons and line breaks from breaking the front matter: Say "hi"
 * becomes "Say \"hi\"".
 */
const header = (name: string, description: string) =>
  `---\nname: ${JSON.stringify(name)}\ndescription: ${JSON.stringify(description)}\n---\n\n`

export function createSkill(
  call: Call,
  { name, description = '', content, files = [], origin }: SkillInput,
  source = 'create',
): StoredSkill {
  return call.store.commit(() => {
    checkName(call, name)
    checkFiles(files)
    const fields = {
      name,
      description,
      content: content ?? header(name, description),
      files,
      ...(origin && { origin }),
    }
    const place = { workspace_id: call.workspace.id, owner_id: call.userId, version: 1 }
    const skill = insert<StoredSkill>(call, skills, { ...fields, ...place }, (created) => skillNews(created, 'created'))
    keepVersion(call, skill, source)
    return skill
  })
}

/** A path must not leave the skill's folder, and a file can't also be a folder. */
function checkFiles(files: readonly SkillFile[]) {
  const paths = new Set(files.map(({ path }) => path))
  // Tests each parent folder of a path against the file paths. For a/b/c.md these are a and a/b,
  // so a file named a rules it out.
  const isTaken = (path: string) =>
    path
      .split('/')
      .slice(0, -1)
      .some((_, index, folders) => paths.has(folders.slice(0, index + 1).join('/')))
  // Refuses absolute and empty paths and any segment that is exactly "..", while a..b/c.md passes.
  // SKILL.md is refused because its text is held in content.
  for (const { path } of files)
    if (/^\/|^$|(^|\/)\.\.(\/|$)/.test(path) || path === 'SKILL.md' || isTaken(path))
      refuse(422, `A skill cannot have a file at "${path}".`, { code: 'invalid_path' })
  // The set drops duplicates, so three files with two different paths give 2 < 3.
  if (paths.size < files.length) refuse(422, 'Two files have the same path.', { code: 'invalid_path' })
}

/**
 * A part that is not given counts as unchanged. Files are compared in order, so the same files in
 * another order are a change. The origin is not compared.
 */
const isUnchanged = (held: StoredSkill, input: Partial<SkillInput>) =>
  (['name', 'description', 'content', 'files'] as const).every(
    (part) => input[part] === undefined || JSON.stringify(input[part]) === JSON.stringify(held[part]),
  )

/** Every save with changes creates a new version. Versions never change. */
export function saveSkill(
  call: Call,
  held: StoredSkill,
  input: Partial<SkillInput>,
  source = 'update',
  restored?: number,
) {
  return call.store.commit(() => {
    if (input.name !== undefined) checkName(call, input.name, held.id)
    checkFiles(input.files ?? [])
    // Returns early without a new version or news. A restore gets its version even if nothing
    // differs. Users who may not edit do not take this shortcut, so that change() applies its
    // permission check instead of the save seeming to succeed.
    if (source !== 'restore' && mayEdit(call, held) && isUnchanged(held, input)) return held
    const next = change(call, skills, held.id, {
      may: (stored) => mayEdit(call, stored),
      fields: () => ({ ...input, version: held.version + 1 }),
      announce: (skill) => skillNews(skill),
    })
    keepVersion(call, next, source, restored)
    return next
  })
}

/**
 * The Record type makes the type checker demand a text for each error.
 */
const archiveProblems: Record<SkillArchiveError, string> = {
  empty: 'The archive has no files.',
  missing_skill_md: 'The archive has no SKILL.md.',
  too_large: 'The skill is too large.',
  too_many_files: 'The skill has more than 512 files.',
  unreadable: 'The archive cannot be read.',
}

type SkillInFiles = { ok: true; skill: Omit<SkillInput, 'origin'> } | { ok: false; reason: string }

/** Converts the files of an archive to a skill, with the same rules by which the client creates archives. */
export function skillFromFiles(archive: Map<string, Buffer>, archiveName = ''): SkillInFiles {
  // The selection sees only paths and sizes. Texts are decoded later, for the chosen members.
  const selection = selectSkillArchiveMembers([...archive].map(([path, { length }]) => ({ path, size: length })))
  if (!selection.ok) return { ok: false, reason: archiveProblems[selection.error] }
  const { members, prefix, skillMdPath } = selection
  const textOf = (path: string) => archive.get(path)?.toString('utf8') ?? ''
  const content = textOf(skillMdPath)
  // A byte order mark would stand before the opening ---, so it is removed for reading the head.
  // The stored content keeps it.
  const head = readSkillHead(content.replace(/^\uFEFF/, ''))
  // Used when the head gives no name: first the wrapping folder's name, then the archive's, then
  // "skill".
  const fallback = wrapperNameFromPrefix(prefix) || archiveName || 'skill'
  return {
    ok: true,
    skill: {
      name: skillImportReconciliationName(content, fallback) ?? (head.name || fallback),
      description: head.description,
      content,
      files: members.flatMap(({ path }) =>
        path === skillMdPath ? [] : { path: path.slice(prefix.length), content: textOf(path) },
      ),
    },
  }
}
