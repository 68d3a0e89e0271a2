/** Props of every dialog in the registry. */
export interface ModalProps {
  /** False during the exit animation. */
  open: boolean
  /** Closes the dialog. There is no other way. It does nothing once another dialog has replaced this one. */
  onClose: () => void
  /** Pass it to the dialog's root, so that the registry unmounts the dialog after its exit animation. */
  onOpenChangeComplete: (open: boolean) => void
  /** The data passed on opening. It is untyped, so validate each field. */
  data?: Record<string, unknown> | undefined
}
