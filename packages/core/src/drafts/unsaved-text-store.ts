import { isRecord } from '../lib/is-record.ts'
import { createSharedDraftStore, type DraftParts } from './shared-draft-store.ts'
import { claimedTexts } from './text-claims.ts'

/** The texts that are stored here: those of issues, projects and documents, the instructions of agents and squads, and texts in settings. */
export type TextField = 'title' | 'description' | 'document' | 'instructions' | 'setting'

export interface UnsavedText {
  text: string
  /** The server's text when editing started, to detect changes by others. */
  base: string
  /** In milliseconds. */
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
    // At first only texts of issues were stored here. The name stays, so that those are still found.
    storageKey: 'quorvel_issue_text_drafts',
    field: 'drafts',
    keep: ({ texts }) => texts,
    receive: (parts: DraftParts, { texts }) => {
      const next = Object.entries({ ...texts, ...parts }).filter(([, text]) => isUnsavedText(text))
      return { texts: Object.fromEntries(next) as UnsavedTexts['texts'] }
    },
  },
)

/** The key of a record's field. `UnsavedTextKeeper` appends an id of its own. */
export const unsavedTextKey = (field: TextField, id: string): string => `${field}:${id}`

/** All unsaved texts of a field, newest first. Several windows can each have one. */
export function unsavedTextsOf(field: TextField, id: string): LeftText[] {
  const name = unsavedTextKey(field, id)
  return Object.entries(useUnsavedTextStore.getState().texts)
    .filter(([key]) => key === name || key.startsWith(`${name}:`))
    .map(([key, text]) => ({ key, ...text }))
    .toSorted((one, other) => (other.keptAt ?? 0) - (one.keptAt ?? 0))
}

/** The unsaved texts whose editor no longer exists, because its window was closed or has crashed. */
export async function leftTextsOf(field: TextField, id: string): Promise<LeftText[]> {
  if (unsavedTextsOf(field, id).length === 0) return []
  const claimed = await claimedTexts()
  return unsavedTextsOf(field, id).filter(({ key }) => !claimed.has(key))
}
