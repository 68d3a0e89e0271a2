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

/** A changed text. An undefined text means that the file doesn't exist. */
interface TextEdit {
  /** The saved text from which the edit started. */
  from?: string | undefined
  to?: string | undefined
}
/** The unsaved changes to a skill. Each text has a key of its own: a part of the skill, or `file:` and a path. */
export type SkillEdits = Readonly<Record<string, TextEdit>>

const FILE = 'file:'
const textsOf = ({ name, description, content, files }: SkillDraft): Map<string, string> =>
  new Map([
    ...Object.entries({ name, description, content }),
    ...files.map((file) => [FILE + file.path, file.content] as const),
  ])

export const hasEdits = (edits: SkillEdits = {}): boolean => Object.values(edits).some(({ from, to }) => from !== to)

/** The texts that a person has changed, each with its part of the skill, and files with their path. */
export const editedTexts = (edits: SkillEdits = {}): { part: SkillDraftPart; path?: string; text: string }[] =>
  Object.entries(edits).flatMap(([key, { from, to }]) => {
    if (!to || to === from) return []
    return key.startsWith(FILE)
      ? { part: 'files' as const, path: key.slice(FILE.length), text: to }
      : { part: key as SkillDraftPart, text: to }
  })

/** Whether an edit still changes the saved text. A file that somebody else has changed isn't deleted. */
const isPending = ({ from, to }: TextEdit, saved: string | undefined): boolean =>
  to !== from && to !== saved && (to !== undefined || from === saved)

/** Applies a person's edits to the skill as it is saved now. */
export function withEdits(skill: SkillDraft, edits: SkillEdits = {}) {
  const texts = textsOf(skill)
  const pending = Object.entries(edits).filter(([key, edit]) => isPending(edit, texts.get(key)))
  /** Whether somebody else has saved a text that the person also changes. Saving will overwrite their version. */
  const replacesNewer = pending.some(([key, { from }]) => from !== texts.get(key))
  for (const [key, { to }] of pending)
    if (to === undefined) texts.delete(key)
    else texts.set(key, to)

  const changed = (['name', 'description', 'content', 'files'] as const).filter((part) =>
    pending.some(([key]) => (part === 'files' ? key.startsWith(FILE) : key === part)),
  )
  const [name = '', description = '', content = ''] = ['name', 'description', 'content'].map((key) => texts.get(key))
  const filesWithEdits = () => {
    const ids = new Map(skill.files.map(({ path, id }) => [path, id]))
    return [...texts]
      .filter(([key]) => key.startsWith(FILE))
      .map(([key, text]) => {
        const path = key.slice(FILE.length)
        return { id: ids.get(path) ?? '', path, content: text }
      })
  }
  const files = changed.includes('files') ? filesWithEdits() : skill.files
  const draft: SkillDraft = { name, description, content, files }
  return { draft, changed, replacesNewer }
}

/** Adds the changes between two versions of the draft to the edits. */
function addChanges(edits: SkillEdits, skill: SkillDraft, before: SkillDraft, after: SkillDraft): SkillEdits {
  const [saved, old, next] = [textsOf(skill), textsOf(before), textsOf(after)]
  const changed = [...new Set([...old.keys(), ...next.keys()])].filter((key) => old.get(key) !== next.get(key))
  const editOf = (key: string): TextEdit => {
    const edit = edits[key]
    return { from: edit && isPending(edit, saved.get(key)) ? edit.from : saved.get(key), to: next.get(key) }
  }
  return { ...edits, ...Object.fromEntries(changed.map((key) => [key, editOf(key)])) }
}

/** The edits that are left after a save: what was changed during the request. */
function editsAfterSave(edits: SkillEdits, sent: SkillEdits, skill: SkillDraft): SkillEdits {
  const saved = textsOf(skill)
  return Object.fromEntries(
    Object.entries(edits).flatMap(([key, edit]) => {
      const before = sent[key]
      if (!before) return [[key, edit]]
      return edit.to === before.to ? [] : [[key, { from: saved.get(key), to: edit.to }]]
    }),
  )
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

interface SkillDraftsState {
  /** By skill id. */
  edits: Readonly<Record<string, SkillEdits>>
  change: (skill: Skill, change: (draft: SkillDraft) => Partial<SkillDraft>) => void
  /** Call it after a save, with the edits that were saved. Keeps what was changed during the request. */
  settle: (sent: SkillEdits, saved: Skill) => void
  /** Discards the edits and shows the saved version. */
  discard: (skillId: string) => void
}

/**
 * The length up to which the edits of a skill are saved in the browser's storage, in characters. All drafts share that
 * storage, so longer ones are only kept in memory.
 */
const MAX_STORED_LENGTH = 500_000

const lengthOf = (edits: SkillEdits) =>
  Object.values(edits).reduce((length, { from = '', to = '' }) => length + from.length + to.length, 0)

const isText = (value: unknown) => value === undefined || typeof value === 'string'
const isEdits = (value: unknown): value is SkillEdits =>
  isRecord(value) && Object.values(value).every((edit) => isRecord(edit) && isText(edit['from']) && isText(edit['to']))

/** Unsaved changes to skills. They survive closing the page and restarting the application. */
export const useSkillDrafts = createSharedDraftStore<SkillDraftsState>(
  (set) => ({
    edits: {},
    change: (skill, change) =>
      set(({ edits }) => {
        const held = edits[skill.id] ?? {}
        const { draft } = withEdits(skill, held)
        return { edits: { ...edits, [skill.id]: addChanges(held, skill, draft, { ...draft, ...change(draft) }) } }
      }),
    settle: (sent, saved) =>
      set(({ edits }) => {
        const left = editsAfterSave(edits[saved.id] ?? {}, sent, saved)
        return { edits: Object.keys(left).length > 0 ? { ...edits, [saved.id]: left } : omit(edits, [saved.id]) }
      }),
    discard: (skillId) => set(({ edits }) => ({ edits: omit(edits, [skillId]) })),
  }),
  {
    storageKey: 'quorvel_skill_drafts',
    hasText: ({ edits }) => Object.values(edits).some((one) => hasEdits(one)),
    keep: ({ edits }) =>
      Object.fromEntries(Object.entries(edits).filter(([, one]) => lengthOf(one) <= MAX_STORED_LENGTH)),
    receive: (parts, { edits }) => {
      const stored = Object.entries(parts).filter((part): part is [string, SkillEdits] => isEdits(part[1]))
      return { edits: { ...omit(edits, Object.keys(parts)), ...Object.fromEntries(stored) } }
    },
  },
)
