import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useEffect, useEffectEvent, useState } from 'react'
import { useEditedValue } from './use-edited-value.ts'

/**
 * `useEditedValue` for a text that must not be lost: an edit that couldn't be saved is shown again the next time. `resetKey` must also name
 * the field.
 */
export function useKeptEdit(savedValue: string, resetKey: string) {
  const { value, edited, edit, markSaved } = useEditedValue(savedValue, resetKey)
  const kept = useKeptText('setting', resetKey, savedValue)
  /** An earlier edit that would overwrite a newer text, and is only offered for copying. */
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
      // A required text that was emptied must not come back empty.
      kept.edit(text.trim() === '' ? savedValue : text)
    },
    markSaved: (text: string) => {
      markSaved(text)
      kept.settle(text)
    },
    outdated: outdated !== undefined && {
      text: outdated,
      discard: () => {
        setOutdated(undefined)
        // The person can have typed a newer text, which stays.
        if (kept.text === outdated) kept.discard()
      },
    },
  }
}
