import { createSharedDraftStore } from '../drafts/shared-draft-store.ts'
import { isRecord } from '../lib/is-record.ts'
import type { DocDraftEntry } from './doc-draft-entry.ts'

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
