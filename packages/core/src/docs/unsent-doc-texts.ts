import { unsavedTextsOf, useUnsavedTextStore } from '../drafts/unsaved-text-store.ts'
import { hasUnsavedEdits } from './doc-draft-entry.ts'
import { docDraftKey, removeDocDraft, useDocDraftStore } from './doc-draft-store.ts'

export interface UnsentDocText {
  title: string
  content: string
}

/**
 * Everything that was written in a document without reaching the server: the local draft, its backup, and the titles
 * and texts of live sessions, including those that haven't ended yet.
 */
export function useUnsentDocTexts(ws: string, docId: string): { draft?: UnsentDocText; others: UnsentDocText[] } {
  const entry = useDocDraftStore(({ entries }) => entries[docDraftKey(ws, docId)])
  useUnsavedTextStore((state) => state.texts) // rerenders when one of the texts read below changes
  // Two windows can have stored the same text, so duplicates are removed.
  const stored = (field: 'document' | 'title') => [...new Set(unsavedTextsOf(field, docId).map(({ text }) => text))]
  return {
    ...(entry && hasUnsavedEdits(entry) && { draft: entry }),
    others: [
      ...(entry?.backup ? [entry.backup] : []),
      ...stored('document').map((content) => ({ title: '', content })),
      ...stored('title').map((title) => ({ title, content: '' })),
    ],
  }
}

/** Deletes them all, because the document was deleted. */
export function dropUnsentDocTexts(ws: string, docId: string): void {
  removeDocDraft(docDraftKey(ws, docId))
  for (const { key } of [...unsavedTextsOf('document', docId), ...unsavedTextsOf('title', docId)])
    useUnsavedTextStore.getState().drop(key)
}
