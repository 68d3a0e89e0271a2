import type { Doc } from '../api/endpoints/docs.ts'
import { createSharedDraftStore } from '../drafts/shared-draft-store.ts'
import { isRecord } from '../lib/is-record.ts'
import { contentRevisionOf } from './doc-data.ts'

/** A locally edited document, and the saved version that it is based on. */
export interface DocDraftEntry {
  title: string
  content: string
  baseTitle: string
  baseContent: string
  baseRevision: number
  /** Earlier edits that can only be read and copied. */
  backup?: { title: string; content: string }
}

interface DocDrafts {
  entries: Readonly<Record<string, DocDraftEntry>>
}

const isEntry = (value: unknown): value is DocDraftEntry =>
  isRecord(value) &&
  ['title', 'content', 'baseTitle', 'baseContent'].every((field) => typeof value[field] === 'string') &&
  typeof value['baseRevision'] === 'number'

/** Drafts are stored until the server has saved them, so they survive a reload, a crash and a lost connection. */
export const useDocDraftStore = createSharedDraftStore<DocDrafts>(() => ({ entries: {} }), {
  storageKey: 'quorvel_doc_drafts',
  field: 'entries',
  keep: ({ entries }) => entries,
  receive: (parts, { entries }) => ({
    entries: Object.fromEntries(
      Object.entries({ ...entries, ...parts }).filter((part): part is [string, DocDraftEntry] => isEntry(part[1])),
    ),
  }),
})

export const docDraftKey = (ws: string, docId: string): string => `${ws}:${docId}`

export const setDocDraft = (key: string, entry: DocDraftEntry): void =>
  useDocDraftStore.setState(({ entries }) => ({ entries: { ...entries, [key]: entry } }))

export const removeDocDraft = (key: string): void =>
  useDocDraftStore.setState((state) => {
    const { [key]: removed, ...entries } = state.entries
    return removed ? { entries } : state
  })

export const fromDoc = (doc: Doc): DocDraftEntry => ({
  title: doc.title,
  content: doc.content,
  baseTitle: doc.title,
  baseContent: doc.content,
  baseRevision: contentRevisionOf(doc),
})

/** Appends text that can't be saved without reverting edits by others to the backup in a document's draft. */
export function keepDocBackup(key: string, content: string, doc: Doc): void {
  const { backup, ...entry } = useDocDraftStore.getState().entries[key] ?? fromDoc(doc)
  if (!content || backup?.content === content) return
  const kept = [backup?.content, content].filter(Boolean).join('\n\n')
  setDocDraft(key, { ...entry, backup: { title: backup?.title ?? '', content: kept } })
}

/** The backup of a draft whose edits are set aside. Contains its previous backup too, which is stored nowhere else. */
export function backupOf({ title, content, backup }: DocDraftEntry): { title: string; content: string } {
  if (!backup || backup.content === content) return { title, content }
  const parts = [content, backup.title === title ? '' : backup.title, backup.content]
  return { title, content: parts.filter(Boolean).join('\n\n') }
}

export const hasUnsavedEdits = (entry: DocDraftEntry): boolean =>
  entry.title !== entry.baseTitle || entry.content !== entry.baseContent
