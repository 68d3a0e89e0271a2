import { toast } from 'sonner'
import { offerInboxUndo } from './undo-offers.ts'

/** Long enough to notice that the wrong row went. */
const INBOX_UNDO_TOAST_DURATION = 8000

interface UndoToast {
  /** Of its button. */
  label: string
  undo: () => void
  description?: string
  /** The row that the action took out. */
  step?: string | null
}

interface PendingUndo {
  id: string | number
  step: string | null
  withdraw: () => void
}

/** Only the latest toast answers the undo shortcut. Earlier ones keep their buttons. */
let pending: PendingUndo | undefined

function clearPending(id: string | number): void {
  if (pending?.id !== id) return
  pending.withdraw()
  pending = undefined
}

/** Confirms an action of the inbox and offers to take it back. */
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
    // Clear of the bar over the next notification, which is used right away.
    position: 'bottom-left',
    action: { label, onClick: run },
    onDismiss: close,
    onAutoClose: close,
  })
  pending = { id, step, withdraw: offerInboxUndo({ run, step }) }
}

/** For an undo that ran elsewhere, so that the toast doesn't offer it once more. */
export function dismissInboxUndo(step: string | null): void {
  if (!pending || pending.step !== step) return
  const { id } = pending
  clearPending(id)
  toast.dismiss(id)
}
