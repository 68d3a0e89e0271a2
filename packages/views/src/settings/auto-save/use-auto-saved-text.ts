import { useReportOnLeave } from '@quorvel/core/drafts/use-report-on-leave.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useEffect, useRef, type ChangeEvent } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { useAutoSave } from './use-auto-save.ts'
import { useKeptEdit } from './use-kept-edit.ts'

interface AutoSavedTextOptions {
  savedValue: string
  /** Identifies the record and the field that the text belongs to. Unsaved edits are kept under this key. */
  resetKey: string
  /** Must reject if the text couldn't be saved. */
  onSave: (text: string) => Promise<unknown>
  /** An empty text is not saved. When the field loses the focus, it shows the saved text again. Surrounding whitespace is ignored. */
  isRequired?: boolean
  /** A longer text is not saved, but stays in the field. The `maxLength` of an element would cut off pasted text instead. */
  maxLength?: number
  /** False if the person may not change the text. Nothing is saved then. */
  enabled?: boolean
}

/**
 * State of a text field that saves automatically: while the user types, on blur, and when its page is closed by keyboard. A text that
 * couldn't be saved is kept and saved the next time the field is shown.
 */
export function useAutoSavedText({
  savedValue,
  resetKey,
  onSave,
  isRequired = false,
  maxLength = Infinity,
  enabled = true,
}: AutoSavedTextOptions) {
  const { t } = useT('settings')
  const showFailure = useFailureToast()
  const text = useKeptEdit(savedValue, resetKey)
  const { value, edit, markSaved, discard, outdated } = text
  const clean = (typed: string) => (isRequired ? typed.trim() : typed)
  const isMissing = isRequired && clean(value) === ''
  const { length } = clean(value)
  const isTooLong = length > maxLength
  const isGone = useRef(false)
  const { status, flush, saveNow } = useAutoSave({
    value,
    savedValue,
    isEqual: (a, b) => clean(a) === clean(b),
    enabled: enabled && !isMissing && !isTooLong,
    texts: [text],
    async onSave(sent) {
      await onSave(clean(sent))
      markSaved(sent)
    },
    // The status next to the field shows errors. If the field has unmounted, show a toast instead.
    onError(error) {
      if (isGone.current)
        showFailure(
          error,
          t(($) => $.auto_save.failed),
        )
    },
  })
  useEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])
  useReportOnLeave(flush)

  const leave = () => {
    const left = clean(value)
    // Without an edit, the field shows later changes of the saved text.
    if (isMissing || (left === savedValue && status !== 'saving')) {
      discard()
      return
    }
    if (left !== value) edit(left)
    saveNow(left)
  }
  return {
    status,
    outdated,
    length,
    maxLength,
    field: {
      ...KEEPS_TEXT,
      value,
      'aria-invalid': isMissing || isTooLong || undefined,
      onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => edit(target.value),
      onBlur: leave,
    },
  }
}
