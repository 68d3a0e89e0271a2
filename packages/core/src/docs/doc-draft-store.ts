import type { Doc } from '../api/endpoints/docs.ts'
import { createSharedDraftStore } from '../drafts/shared-draft-store.ts'
import { isRecord } from '../lib/is-record.ts'
import { contentRevisionOf } from './doc-data.ts'

/** A document as somebody edits it alone, and the saved copy that they began with. */
export interface DocDraftEntry {
  title: string
  content: string
  baseTitle: string
  baseContent: string
  baseRevision: number
  /** Edits that were set aside, only to be read and copied. */
  backup?: { title: string; content: string }
}

interface DocDrafts {
  entries: Readonly<Record<string, DocDraftEntry>>
}

const isEntry = (value: unknown): value is DocDraftEntry =>
  isRecord(value) &&
  ['title', 'content', 'baseTitle', 'baseContent'].every((field) => typeof value[field] === 'string') &&
  typeof value['baseRevision'] === 'number'

/** Kept until the server has them: they outlive a reload, a crash and a server that can't be reached. */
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

/** Keeps a text beside the document, after what is kept there already. It is shown the next time the document is opened. */
export function addDocBackup(key: string, { title, content }: { title: string; content: string }): void {
  const blank: DocDraftEntry = { title: '', content: '', baseTitle: '', baseContent: '', baseRevision: 0 }
  const entry = useDocDraftStore.getState().entries[key] ?? blank
  const before = entry.backup
  if (before?.content === content) return
  const backup = before ? { title: before.title, content: `${before.content}\n\n${content}` } : { title, content }
  setDocDraft(key, { ...entry, backup })
}

export const hasUnsavedEdits = (entry: DocDraftEntry): boolean =>
  entry.title !== entry.baseTitle || entry.content !== entry.baseContent
