import { create } from 'zustand'
import type { Skill, SkillFile, SkillUpdate } from '../api/endpoints/skills.ts'
import { omit } from '../lib/omit.ts'

/** What is saved together. Labels are not: they are attached at once. */
export interface SkillDraft {
  name: string
  description: string
  /** The whole text of SKILL.md. */
  content: string
  /** A file that was never saved has an empty id. */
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

/** Texts that were not touched are the same strings, so this is cheap for each key that is pressed. */
export const changedParts = (draft: SkillDraft, saved: SkillDraft): SkillDraftPart[] => [
  ...(['name', 'description', 'content'] as const).filter((part) => draft[part] !== saved[part]),
  ...(sameFiles(draft.files, saved.files) ? [] : (['files'] as const)),
]

/** Keeps what was typed since `sent`, and takes the server's version of everything else. */
export function draftAfterSave(draft: SkillDraft, sent: SkillDraft, saved: SkillDraft): SkillDraft {
  const settled = (part: 'name' | 'description' | 'content') => (draft[part] === sent[part] ? saved[part] : draft[part])
  const idByPath = new Map(saved.files.map(({ path, id }) => [path, id]))
  // A file may have been renamed since: it was saved under the path that it had then.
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

/** The request that saves a draft. */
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
  /** Somebody else has saved a part that is changed here too: saving replaces their version. */
  replacesNewer: boolean
}

/** The draft as it stands now that the server has `skill`. */
export function followSaved(held: HeldSkillDraft | undefined, skill: Skill): HeldSkillDraft {
  if (!held) return { base: skill, draft: draftOf(skill), replacesNewer: false }
  const { base, draft } = held
  // A read that began before a save can arrive after it.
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
  /** After a save, while the person may have typed on. */
  settle: (sent: SkillDraft, saved: Skill) => void
  /** Back to what the server has. */
  discard: (skillId: string) => void
}

/** Unsaved edits by skill id. Outside the page, which goes when its tab is left. */
export const useSkillDrafts = create<SkillDraftsState>((set) => ({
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
}))
