import type { Skill, SkillFile, SkillUpdate } from '../api/endpoints/skills.ts'
import { createSharedDraftStore } from '../drafts/shared-draft-store.ts'
import { isRecord } from '../lib/is-record.ts'
import { omit } from '../lib/omit.ts'

/** The parts of a skill that are saved together. Labels are saved immediately instead. */
export interface SkillDraft {
  name: string
  description: string
  /** The complete SKILL.md. */
  content: string
  /** A new file has an empty id. */
  files: readonly SkillFile[]
}
export type SkillDraftPart = keyof SkillDraft

export const draftOf = ({ name, description, content, files }: SkillDraft): SkillDraft => ({
  name,
  description,
  content,
  files,
})

const sameFiles = (one: readonly SkillFile[], other: readonly SkillFile[]): boolean =>
  one === other ||
  (one.length === other.length &&
    one.every((file, index) => {
      const twin = other[index]
      return file === twin || (file.path === twin?.path && file.content === twin.content)
    }))

/**
 * The parts of a draft that differ from the saved skill. Fast enough for every keystroke, because unchanged texts are
 * the same strings.
 */
export const changedParts = (draft: SkillDraft, saved: SkillDraft): SkillDraftPart[] => [
  ...(['name', 'description', 'content'] as const).filter((part) => draft[part] !== saved[part]),
  ...(sameFiles(draft.files, saved.files) ? [] : (['files'] as const)),
]

/** The draft after a save. Keeps changes made since `sent`, and uses the server's version of everything else. */
export function draftAfterSave(draft: SkillDraft, sent: SkillDraft, saved: SkillDraft): SkillDraft {
  const settled = (part: 'name' | 'description' | 'content') => (draft[part] === sent[part] ? saved[part] : draft[part])
  const idByPath = new Map(saved.files.map(({ path, id }) => [path, id]))
  // A file may have been renamed during the save, so it is matched by the path that was sent.
  const sentPathById = new Map(sent.files.flatMap(({ id, path }) => (id ? [[id, path] as const] : [])))
  return {
    name: settled('name'),
    description: settled('description'),
    content: settled('content'),
    files:
      draft.files === sent.files
        ? saved.files
        : draft.files.map((file) => ({
            ...file,
            id: idByPath.get(sentPathById.get(file.id) ?? file.path) ?? '',
          })),
  }
}

/** The request body for saving a draft. */
export const skillUpdateOf = ({ name, description, content, files }: SkillDraft): SkillUpdate => ({
  name: name.trim(),
  description: description.trim(),
  content,
  files: files
    .filter(({ path }) => path.trim() !== '')
    .map(({ id, path, content: text }) => ({ id, path, content: text })),
})

export interface HeldSkillDraft {
  /** The saved skill that the draft is based on. */
  base: Skill
  draft: SkillDraft
  /**
   * Whether somebody else has saved a part that the draft also changes. Saving the draft will overwrite their version.
   */
  replacesNewer: boolean
}

/** Updates a draft when the server has a new version of the skill. */
export function followSaved(held: HeldSkillDraft | undefined, skill: Skill): HeldSkillDraft {
  if (!held) return { base: skill, draft: draftOf(skill), replacesNewer: false }
  const { base, draft } = held
  // Ignores older data, because a response from before a save can arrive after it.
  if (base === skill || Date.parse(skill.updated_at) < Date.parse(base.updated_at)) return held
  const edited = changedParts(draft, base)
  const theirs = changedParts(skill, base)
  const next = draftAfterSave(draft, draftOf(base), skill)
  const isDirty = changedParts(next, skill).length > 0
  return {
    base: skill,
    draft: next,
    replacesNewer: isDirty && (held.replacesNewer || edited.some((part) => theirs.includes(part))),
  }
}

interface SkillDraftsState {
  drafts: Readonly<Record<string, HeldSkillDraft>>
  change: (skill: Skill, change: (draft: SkillDraft) => Partial<SkillDraft>) => void
  /** Call it after a save. Keeps what was typed during the request. */
  settle: (sent: SkillDraft, saved: Skill) => void
  /** Discards the draft and shows the saved version. */
  discard: (skillId: string) => void
}

/**
 * The length up to which a draft is saved in the browser's storage, in characters. All drafts share that storage, so
 * longer ones are only kept in memory.
 */
const MAX_STORED_LENGTH = 500_000

const lengthOf = ({ content, files }: SkillDraft) =>
  files.reduce((length, file) => length + file.content.length, content.length)

const isDraft = (value: unknown): value is SkillDraft =>
  isRecord(value) &&
  ['name', 'description', 'content'].every((part) => typeof value[part] === 'string') &&
  Array.isArray(value['files'])
const isHeldDraft = (value: unknown): value is HeldSkillDraft =>
  isRecord(value) && isDraft(value['base']) && isDraft(value['draft'])

/** Unsaved changes to skills, by skill id. They survive closing the page and restarting the application. */
export const useSkillDrafts = createSharedDraftStore<SkillDraftsState>(
  (set) => ({
    drafts: {},
    change: (skill, change) =>
      set(({ drafts }) => {
        const held = followSaved(drafts[skill.id], skill)
        return { drafts: { ...drafts, [skill.id]: { ...held, draft: { ...held.draft, ...change(held.draft) } } } }
      }),
    settle: (sent, saved) =>
      set(({ drafts }) => {
        const draft = draftAfterSave(drafts[saved.id]?.draft ?? sent, sent, saved)
        return {
          drafts:
            changedParts(draft, saved).length > 0
              ? { ...drafts, [saved.id]: { base: saved, draft, replacesNewer: false } }
              : omit(drafts, [saved.id]),
        }
      }),
    discard: (skillId) => set(({ drafts }) => ({ drafts: omit(drafts, [skillId]) })),
  }),
  {
    storageKey: 'quorvel_skill_drafts',
    keep: ({ drafts }) =>
      Object.fromEntries(
        Object.entries(drafts).filter(([, { base, draft }]) => lengthOf(base) + lengthOf(draft) <= MAX_STORED_LENGTH),
      ),
    receive: (parts, { drafts }) => {
      const stored = Object.entries(parts).filter((part): part is [string, HeldSkillDraft] => isHeldDraft(part[1]))
      return { drafts: { ...omit(drafts, Object.keys(parts)), ...Object.fromEntries(stored) } }
    },
  },
)
