import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useEffect, useEffectEvent, useState } from 'react'
import { useEditedValue } from './use-edited-value.ts'

/**
 * Like `useEditedValue`, but keeps an edit that couldn't be saved and shows it again the next time. `resetKey` must
 * identify both the record and the field.
 */
export function useKeptEdit(savedValue: string, resetKey: string) {
  const { value, edited, edit, markSaved, discard } = useEditedValue(savedValue, resetKey)
  const kept = useKeptText('setting', resetKey, savedValue)
  /**
   * An earlier edit that couldn't be saved, if the saved text has changed since. Saving it would overwrite the newer
   * text, so it is only offered for copying.
   */
  const [outdated, setOutdated] = useState(kept.isEdited && kept.isOutdated ? kept.text : undefined)
  const resume = useEffectEvent(() => {
    if (kept.isEdited && outdated === undefined) edit(kept.text)
  })
  useEffect(() => resume(), [])
  return {
    value,
    edited,
    edit: (text: string) => {
      edit(text)
      // An empty text isn't kept. Otherwise a required field would be empty the next time it is shown. An outdated edit
      // isn't in the field, so a new one starts from the saved text.
      kept.edit(text.trim() === '' ? savedValue : text, edited ? undefined : savedValue)
    },
    /**
     * Ends an edit that was changed back. Otherwise it would count as a change, and be saved, as soon as somebody else
     * changes the saved text.
     */
    endIfUnchanged: () => {
      if (edited && value === savedValue) discard()
    },
    markSaved: (text: string) => {
      markSaved(text)
      kept.settle(text)
    },
    discard: () => {
      discard()
      // Without an edit in the field, the kept text is the outdated one, which the user may still want to copy.
      if (edited) kept.discard()
    },
    outdated: outdated !== undefined && {
      text: outdated,
      discard: () => {
        setOutdated(undefined)
        // Discards the kept text only if it is still the outdated one. Otherwise a newer edit would be lost.
        if (kept.text === outdated) kept.discard()
      },
    },
  }
}
