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
  /** A second paragraph. */
  note?: ReactNode
  cancelLabel: string
  confirmLabel: string
  /** Something is lost by saying yes. */
  destructive?: boolean
  /** The answer was yes and is being carried out: neither button can be pressed. */
  busy?: boolean
  /** The dialog stays open; the caller closes it. */
  onConfirm: () => void
}

/** The inside of an `AlertDialog` that asks one question with a yes and a no. */
export function ConfirmContent({
  title,
  description,
  note,
  cancelLabel,
  confirmLabel,
  destructive = false,
  busy = false,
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
        <AlertDialogAction variant={destructive ? 'destructive' : 'default'} loading={busy} onClick={() => onConfirm()}>
          {confirmLabel}
        </AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  )
}
