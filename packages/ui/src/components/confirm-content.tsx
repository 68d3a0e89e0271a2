import type { ReactNode } from 'react'
import {
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  type AlertDialogContentProps,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './alert-dialog.tsx'

interface ConfirmContentProps extends Omit<AlertDialogContentProps, 'title' | 'children'> {
  title: ReactNode
  description: ReactNode
  /** An additional paragraph. */
  note?: ReactNode
  cancelLabel: string
  confirmLabel: string
  /** Use it if the action deletes something. */
  destructive?: boolean
  /** The action is running, so both buttons are disabled. */
  busy?: boolean
  /** The action isn't available any more. */
  disabled?: boolean
  /** Doesn't close the dialog. The caller must do that. */
  onConfirm: () => void
}

/** The content of an `AlertDialog` with a question and two buttons. */
export function ConfirmContent({
  title,
  description,
  note,
  cancelLabel,
  confirmLabel,
  destructive = false,
  busy = false,
  disabled = false,
  onConfirm,
  ...props
}: ConfirmContentProps) {
  return (
    <AlertDialogContent {...props}>
      <AlertDialogHeader>
        <AlertDialogTitle>{title}</AlertDialogTitle>
        <AlertDialogDescription>{description}</AlertDialogDescription>
        {note && <AlertDialogDescription>{note}</AlertDialogDescription>}
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel disabled={busy}>{cancelLabel}</AlertDialogCancel>
        <AlertDialogAction
          variant={destructive ? 'destructive' : 'default'}
          loading={busy}
          disabled={disabled}
          onClick={() => onConfirm()}
        >
          {confirmLabel}
        </AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  )
}
