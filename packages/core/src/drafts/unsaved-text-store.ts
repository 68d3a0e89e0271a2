import { isRecord } from '../lib/is-record.ts'
import { createSharedDraftStore, type DraftParts } from './shared-draft-store.ts'
import { claimedTexts } from './text-claims.ts'

/**
 * The field that a text belongs to: a text of an issue, project or document, the instructions of an agent or squad, a
 * text in settings, a message to a conversation on a machine, or a long text in a form with a save button.
 */
export type TextField = 'title' | 'description' | 'document' | 'instructions' | 'setting' | 'message' | 'form'

/** A CRDT document. */
export interface SharedTextState {
  /** Identifies the shared text on the server. CRDT documents with different epochs must not be merged. */
  epoch: string
  /** The encoded document in Base64. */
  state: string
}

export interface UnsavedText {
  text: string
  /** The server's text when editing started, to detect changes by others. */
  base: string
  /** Set if the text was edited live. With it, the edits can be merged into the current text. */
  shared?: SharedTextState | undefined
  /** When the text was last stored here, in milliseconds. */
  keptAt?: number
}

export interface LeftText extends UnsavedText {
  key: string
}

interface UnsavedTexts {
  texts: Readonly<Record<string, UnsavedText>>
  keep: (key: string, text: UnsavedText) => void
  drop: (key: string) => void
}

const isUnsavedText = (value: unknown): value is UnsavedText =>
  isRecord(value) && typeof value['text'] === 'string' && typeof value['base'] === 'string'

/** Edited texts that the server hasn't saved yet. They survive a reload, a crash and lost connections. */
export const useUnsavedTextStore = createSharedDraftStore<UnsavedTexts>(
  (set) => ({
    texts: {},
    keep: (key, text) => set(({ texts }) => ({ texts: { ...texts, [key]: text } })),
    drop: (key) =>
      set((state) => {
        const { [key]: dropped, ...texts } = state.texts
        return dropped ? { texts } : state
      }),
  }),
  {
    // The store first held only texts of issues, hence the name. With a new name, texts that are already stored would
    // be lost.
    storageKey: 'quorvel_issue_text_drafts',
    field: 'drafts',
    keep: ({ texts }) => texts,
    receive: (parts: DraftParts, { texts }) => {
      const next = Object.entries({ ...texts, ...parts }).filter(([, text]) => isUnsavedText(text))
      return { texts: Object.fromEntries(next) as UnsavedTexts['texts'] }
    },
  },
)

/**
 * The key under which a field's text is stored. `UnsavedTextKeeper` appends an id of its own, so that each editor has a
 * separate entry.
 */
export const unsavedTextKey = (field: TextField, id: string): string => `${field}:${id}`

/** Returns all unsaved texts of a field, newest first. There can be several, because each window stores its own. */
export function unsavedTextsOf(field: TextField, id: string): LeftText[] {
  const name = unsavedTextKey(field, id)
  return (
    Object.entries(useUnsavedTextStore.getState().texts)
      .filter(([key]) => key === name || key.startsWith(`${name}:`))
      // A stored text can still contain the `key` of an earlier entry, so the current key is set last.
      .map(([key, text]) => ({ ...text, key }))
      .toSorted((one, other) => (other.keptAt ?? 0) - (one.keptAt ?? 0))
  )
}

/** The unsaved texts whose editor no longer exists, because its window was closed or has crashed. */
export async function leftTextsOf(field: TextField, id: string): Promise<LeftText[]> {
  if (unsavedTextsOf(field, id).length === 0) return []
  const claimed = await claimedTexts()
  return unsavedTextsOf(field, id).filter(({ key }) => !claimed.has(key))
}
