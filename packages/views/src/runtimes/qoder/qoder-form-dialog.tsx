import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import type { ReactNode } from 'react'
import { DialogForm } from '../../modals/dialog-form.tsx'

interface QoderFormDialogProps {
  title: string
  description?: string
  submitLabel: string
  /** Whether the form can be submitted. */
  isReady: boolean
  /** True while saving. The dialog can't be closed then. */
  isBusy: boolean
  /** The error of the last attempt to save. */
  error: Error | null
  onSubmit: () => void
  onClose: () => void
  children: ReactNode
}

/** Dialog for editing one part of the connection. It stays open until the changes are saved. */
export function QoderFormDialog({
  title,
  description,
  submitLabel,
  isReady,
  isBusy,
  error,
  onSubmit,
  onClose,
  children,
}: QoderFormDialogProps) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="max-h-[calc(100%-2rem)]">
        <DialogForm
          title={title}
          description={description}
          cancelLabel={t(($) => $.qoder.cancel)}
          submitLabel={submitLabel}
          isBusy={isBusy}
          disabled={!isReady && !isBusy}
          onCancel={onClose}
          onSubmit={({ currentTarget }) => currentTarget.reportValidity() && onSubmit()}
        >
          <div className="-m-1 flex min-h-0 flex-col gap-4 overflow-y-auto p-1">
            {children}
            {error && <FieldError>{failureText(error)}</FieldError>}
          </div>
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
