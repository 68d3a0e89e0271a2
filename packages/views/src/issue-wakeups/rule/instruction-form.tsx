import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { isInstructionTooLong } from '@quorvel/core/issue-wakeups/wakeup-draft.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useId, useState, type ReactNode } from 'react'
import { FormTextCopy } from '../../editor/unsaved-text/form-text-copy.tsx'

interface InstructionFormProps {
  /** Must be unique among the rules of all issues and of the workspace. */
  ruleId: string
  /** The saved instruction. */
  initial: string
  texts: { label: string; cancel: string; save: string; saving: string; invalid: string }
  placeholder?: string
  rows: number
  /** Whether an empty text may be saved. */
  allowEmpty?: boolean
  /** True if the user may not change the instruction. */
  readOnly?: boolean
  /** Receives the trimmed text. */
  onSave: (instruction: string) => Promise<unknown>
  failureText: (failure: unknown) => string
  onSaved: () => void
  onCancel: () => void
  /** Rendered below the text field. */
  children?: ReactNode
}

/** Edits the instruction of a rule, in a dialog or popover. The text stays if saving fails. */
export function InstructionForm({
  ruleId,
  initial,
  texts,
  placeholder,
  rows,
  allowEmpty = false,
  readOnly = false,
  onSave,
  failureText,
  onSaved,
  onCancel,
  children,
}: InstructionFormProps) {
  const { draft: text, edit } = useMergedDraft(initial)
  const [error, setError] = useState('')
  const [isSaving, setIsSaving] = useState(false)
  useIsBusy(isSaving)
  const [fieldId, errorId] = [useId(), useId()]
  const instruction = text.trim()
  const isUnchanged = instruction === initial

  const submit = async () => {
    if (isSaving || readOnly || isUnchanged) return
    if ((!instruction && !allowEmpty) || isInstructionTooLong(instruction)) {
      setError(texts.invalid)
      return
    }
    setIsSaving(true)
    setError('')
    try {
      await onSave(instruction)
      onSaved()
    } catch (failure) {
      setError(failureText(failure))
    }
    setIsSaving(false)
  }

  return (
    <form
      noValidate
      className="flex min-w-0 flex-col gap-2"
      onSubmit={(event) => {
        event.preventDefault()
        void submit()
      }}
    >
      <Label htmlFor={fieldId}>{texts.label}</Label>
      <Textarea
        ref={focusOnMount}
        id={fieldId}
        rows={rows}
        className="max-h-[40vh] resize-y"
        placeholder={placeholder}
        value={text}
        disabled={readOnly}
        readOnly={isSaving}
        aria-invalid={error !== ''}
        aria-describedby={error ? errorId : undefined}
        onChange={({ target }) => {
          edit(() => target.value)
          setError('')
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isImeComposing(event.nativeEvent)) return
          event.preventDefault()
          void submit()
        }}
      />
      {error && <FieldError id={errorId}>{error}</FieldError>}
      <FormTextCopy id={`wakeup/${ruleId}`} saved={initial} text={text} />
      {children}
      {!readOnly && (
        <div className="flex justify-end gap-2">
          <Button variant="ghost" size="sm" disabled={isSaving} onClick={onCancel}>
            {texts.cancel}
          </Button>
          <Button type="submit" size="sm" loading={isSaving} disabled={isUnchanged}>
            {isSaving ? texts.saving : texts.save}
          </Button>
        </div>
      )}
    </form>
  )
}
