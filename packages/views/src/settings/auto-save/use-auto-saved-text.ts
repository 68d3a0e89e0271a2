import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useReportOnLeave } from '@quorvel/core/drafts/use-report-on-leave.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect, useRef, type ChangeEvent } from 'react'
import { toast } from 'sonner'
import { useAutoSave } from './use-auto-save.ts'
import { useKeptEdit } from './use-kept-edit.ts'

interface AutoSavedTextOptions {
  savedValue: string
  /** Identifies the record and the field that the text belongs to. Unsaved edits are kept under this key. */
  resetKey: string
  /** Fails by throwing. */
  onSave: (text: string) => Promise<unknown>
  /** An empty text is never sent; leaving the field brings the saved one back. Blanks around the text don't count. */
  isRequired?: boolean
}

/**
 * The state of a text field that saves itself: while somebody types, when the field loses the focus, and when its page
 * is closed by keyboard. A text that can't be saved is kept, and saved when the field is shown again.
 */
export function useAutoSavedText({ savedValue, resetKey, onSave, isRequired = false }: AutoSavedTextOptions) {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const { value, edit, markSaved, outdated } = useKeptEdit(savedValue, resetKey)
  const clean = (text: string) => (isRequired ? text.trim() : text)
  const isMissing = isRequired && clean(value) === ''
  const isGone = useRef(false)
  const { status, flush, saveNow } = useAutoSave({
    value,
    savedValue,
    isEqual: (a, b) => clean(a) === clean(b),
    enabled: !isMissing,
    async onSave(text) {
      await onSave(clean(text))
      markSaved(text)
    },
    // The field's status line reports failures. Once the field is gone, a toast does.
    onError(error) {
      if (isGone.current)
        toast.error(
          failureText(
            error,
            t(($) => $.auto_save.failed),
          ),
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
    const text = clean(value)
    // With nothing to save, the field follows the saved text again.
    if (isMissing || (text === savedValue && status !== 'saving')) {
      edit(savedValue)
      markSaved(savedValue)
      return
    }
    if (text !== value) edit(text)
    saveNow(text)
  }
  return {
    status,
    outdated,
    field: {
      value,
      'aria-invalid': isMissing || undefined,
      onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => edit(target.value),
      onBlur: leave,
    },
  }
}
