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

export interface ConfirmContentProps extends Omit<AlertDialogContentProps, 'title' | 'children'> {
  title: ReactNode
  description: ReactNode
  /** An additional paragraph below the description. */
  note?: ReactNode
  /** Further content, above the buttons. */
  children?: ReactNode
  cancelLabel: string
  confirmLabel: string
  /** The icon of the confirm button. */
  icon?: ReactNode
  /** Set it if the action deletes something. The confirm button is then red. */
  destructive?: boolean
  /** Set it while the action is running. Both buttons are then disabled. */
  busy?: boolean
  /** Set it to false if a running action can be left. */
  cancelDisabled?: boolean
  /** Set it if the action is no longer available. */
  disabled?: boolean
  /** Called when the confirm button is pressed. The dialog stays open until the caller closes it. */
  onConfirm: () => void
}

/** The content of an `AlertDialog` with a question and two buttons. */
export function ConfirmContent({
  title,
  description,
  note,
  children,
  cancelLabel,
  confirmLabel,
  icon,
  destructive = false,
  busy = false,
  cancelDisabled = busy,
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
      {children}
      <AlertDialogFooter>
        <AlertDialogCancel disabled={cancelDisabled}>{cancelLabel}</AlertDialogCancel>
        <AlertDialogAction
          variant={destructive ? 'destructive' : 'default'}
          loading={busy}
          disabled={disabled}
          onClick={() => onConfirm()}
        >
          {icon}
          {confirmLabel}
        </AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  )
}
