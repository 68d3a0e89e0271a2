import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import type { FormEvent, ReactNode } from 'react'

interface DialogFormProps {
  title: ReactNode
  description?: ReactNode
  /** The text of the button that closes the dialog. Omit it and `onCancel` if the dialog has only the "×". */
  cancelLabel?: string
  submitLabel: string
  /** Whether the form is being saved. The dialog stays open meanwhile. */
  isBusy: boolean
  /** Whether the form can't be submitted yet. */
  disabled?: boolean
  /** Makes the submit button red. For forms that delete something. */
  destructive?: boolean
  onCancel?: () => void
  /** Called for the button, and for Enter in a field of one line. */
  onSubmit: (event: FormEvent<HTMLFormElement>) => void
  children: ReactNode
}

/** The content of a dialog that saves something: a title, fields, and buttons to cancel and to save. */
export function DialogForm({
  title,
  description,
  cancelLabel,
  submitLabel,
  isBusy,
  disabled = false,
  destructive = false,
  onCancel,
  onSubmit,
  children,
}: DialogFormProps) {
  useIsBusy(isBusy)
  return (
    <form
      noValidate
      className="contents"
      onSubmit={(event) => {
        event.preventDefault()
        // React events also bubble to a form that has opened this dialog.
        event.stopPropagation()
        if (!isBusy && !disabled) onSubmit(event)
      }}
    >
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        {description && <DialogDescription>{description}</DialogDescription>}
      </DialogHeader>
      {children}
      <DialogFooter>
        {cancelLabel && (
          <Button variant="outline" disabled={isBusy} onClick={onCancel}>
            {cancelLabel}
          </Button>
        )}
        <Button type="submit" variant={destructive ? 'destructive' : 'default'} loading={isBusy} disabled={disabled}>
          {submitLabel}
        </Button>
      </DialogFooter>
    </form>
  )
}
