/** What every dialog of the registry takes. */
export interface ModalProps {
  /** False while it plays its way out. */
  open: boolean
  /** The only way to close. */
  onClose: () => void
  /** Hand it to the dialog's root: the registry drops the dialog once it is gone. */
  onOpenChangeComplete: (open: boolean) => void
  /** What it was opened with. Anybody may have written it: read fields with care. */
  data?: Record<string, unknown> | undefined
}
