import { useState } from 'react'
import { type TextField, unsavedTextKey, useUnsavedTextStore } from './unsaved-text-store.ts'

/**
 * The text of a form with a save button. An edit is kept until it is saved or discarded, even if its page or the whole
 * application is closed. All forms for the same text share the edit.
 */
export function useKeptText(field: TextField, id: string, saved: string) {
  const key = unsavedTextKey(field, id)
  const [getState] = useState(useUnsavedTextStore.here)
  const kept = useUnsavedTextStore(({ texts }) => texts[key])
  const keep = (text: string, from: string) => getState().keep(key, { text, base: from, keptAt: Date.now() })
  const discard = () => getState().drop(key)
  return {
    text: kept?.text ?? saved,
    isEdited: kept !== undefined && kept.text !== saved,
    /** Whether the saved text has changed since the person started to edit it. */
    isOutdated: kept !== undefined && kept.base !== saved,
    /** `from` is the saved text that the edit starts from. */
    edit: (text: string, from = kept?.base ?? saved) => (text === saved ? discard() : keep(text, from)),
    discard,
    /**
     * Call this after a save, with the text that was sent. Removes the stored edit, unless the person has typed more
     * during the request. Returns whether nothing more was typed, so that the form may close. `keepOf` returns what is kept
     * of a text that was changed meanwhile.
     */
    settle: (sent: string, keepOf = (text: string) => text): boolean => {
      const now = getState().texts[key]?.text
      const hasMore = now !== undefined && now !== sent
      if (hasMore) keep(keepOf(now), sent)
      else discard()
      return !hasMore
    },
  }
}
