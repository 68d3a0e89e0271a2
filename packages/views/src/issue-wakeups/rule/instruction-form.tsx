import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { isInstructionTooLong } from '@quorvel/core/issue-wakeups/wakeup-draft.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useId, useState, type ReactNode } from 'react'
import { FormTextCopy } from '../../editor/unsaved-text/form-text-copy.tsx'

interface InstructionFormProps {
  /** The saved instruction. */
  initial: string
  /** The edited text. */
  text: string
  onTextChange: (text: string) => void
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
  onSaving?: (saving: boolean) => void
  /** Rendered below the text field. */
  children?: ReactNode
}

/** Edits the instruction of a rule. The text stays if saving fails. */
export function InstructionForm({
  initial,
  text,
  onTextChange,
  texts,
  placeholder,
  rows,
  allowEmpty = false,
  readOnly = false,
  onSave,
  failureText,
  onSaved,
  onCancel,
  onSaving,
  children,
}: InstructionFormProps) {
  const [error, setError] = useState('')
  const [isSaving, setIsSaving] = useState(false)
  const [fieldId, errorId] = [useId(), useId()]
  const instruction = text.trim()
  const isUnchanged = instruction === initial

  const submit = async () => {
    if (isSaving || readOnly || isUnchanged) return
    if ((!instruction && !allowEmpty) || isInstructionTooLong(instruction)) {
      setError(texts.invalid)
      return
    }
    const report = (saving: boolean) => {
      setIsSaving(saving)
      onSaving?.(saving)
    }
    report(true)
    setError('')
    try {
      await onSave(instruction)
    } catch (failure) {
      setError(failureText(failure))
      report(false)
      return
    }
    report(false)
    onSaved()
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
          onTextChange(target.value)
          setError('')
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isImeComposing(event.nativeEvent)) return
          event.preventDefault()
          void submit()
        }}
      />
      {error && <FieldError id={errorId}>{error}</FieldError>}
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

interface InstructionDialogFormProps extends Omit<InstructionFormProps, 'text' | 'onTextChange'> {
  /** Must be unique among the rules of all issues and of the workspace. */
  ruleId: string
}

/** The form in a dialog, which starts from the saved instruction each time it is opened. */
export function InstructionDialogForm({ ruleId, children, ...props }: InstructionDialogFormProps) {
  const { initial } = props
  const { draft, edit } = useMergedDraft(initial)
  return (
    <InstructionForm {...props} text={draft} onTextChange={(text) => edit(() => text)}>
      <FormTextCopy id={`wakeup/${ruleId}`} saved={initial} text={draft} />
      {children}
    </InstructionForm>
  )
}
