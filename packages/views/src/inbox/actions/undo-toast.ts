import { toast } from 'sonner'
import { offerInboxUndo } from './undo-offers.ts'

/** Longer than the default, so that users can notice that they have removed the wrong row. */
const INBOX_UNDO_TOAST_DURATION = 8000

interface UndoToast {
  /** The label of the undo button. */
  label: string
  undo: () => void
  description?: string
  /** The key of the row that the action has removed. */
  step?: string | null
}

interface PendingUndo {
  id: string | number
  step: string | null
  withdraw: () => void
}

/** The toast that the undo shortcut applies to. This is always the latest one. Earlier toasts can still be undone with their button. */
let pending: PendingUndo | undefined

function clearPending(id: string | number): void {
  if (pending?.id !== id) return
  pending.withdraw()
  pending = undefined
}

/** Shows a toast that confirms an action of the inbox, with a button to undo it. */
export function toastInboxUndo(message: string, { label, undo, description, step = null }: UndoToast): void {
  if (pending) clearPending(pending.id)
  const run = () => {
    clearPending(id)
    toast.dismiss(id)
    undo()
  }
  const close = () => clearPending(id)
  const id = toast.success(message, {
    description,
    duration: INBOX_UNDO_TOAST_DURATION,
    action: { label, onClick: run },
    onDismiss: close,
    onAutoClose: close,
  })
  pending = { id, step, withdraw: offerInboxUndo({ run, step }) }
}

/** Closes the toast for this step. Call it when the action was undone elsewhere. */
export function dismissInboxUndo(step: string | null): void {
  if (!pending || pending.step !== step) return
  const { id } = pending
  clearPending(id)
  toast.dismiss(id)
}
