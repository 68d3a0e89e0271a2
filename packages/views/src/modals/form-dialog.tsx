import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useRef, useState, type ReactNode, type Ref } from 'react'
import { DiscardConfirmation } from './discard-confirmation.tsx'

/** What the form needs from its dialog. */
export interface FormDialogControls {
  /** Set this to whether there are unsaved changes, with `useImperativeHandle`. */
  isChangedRef: Ref<boolean>
  isSaving: boolean
  onSavingChange: (isSaving: boolean) => void
  /** Closes the dialog without a question. */
  onClose: () => void
}

interface FormDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  className?: string
  children: (controls: FormDialogControls) => ReactNode
}

/**
 * A dialog with a longer form. It asks before unsaved changes are discarded, and stays open while they are being saved,
 * so that nothing is lost if that fails. The form is only mounted while the dialog is open.
 */
export function FormDialog({ open, onOpenChange, className, children }: FormDialogProps) {
  const [isSaving, setSaving] = useState(false)
  const [isDiscarding, setDiscarding] = useState(false)
  const isChanged = useRef<boolean>(null)
  const onClose = () => {
    setDiscarding(false)
    onOpenChange(false)
  }
  const handleOpenChange = (next: boolean) => {
    if (next) onOpenChange(true)
    else if (isSaving) return
    else if (isChanged.current) setDiscarding(true)
    else onClose()
  }
  return (
    <Dialog open={open} onOpenChange={handleOpenChange} disablePointerDismissal>
      <DialogContent showCloseButton={!isSaving} className={className}>
        {children({ isChangedRef: isChanged, isSaving, onSavingChange: setSaving, onClose })}
        <DiscardConfirmation open={isDiscarding} onKeep={() => setDiscarding(false)} onDiscard={onClose} />
      </DialogContent>
    </Dialog>
  )
}
