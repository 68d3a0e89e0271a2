import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { useBlocksClosing } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { type ComponentProps, type ReactNode } from 'react'
import { useSingleChange } from '../platform/use-single-change.ts'
import { useLastWhileOpen } from '../popups/last-while-open.tsx'

interface ConfirmProps extends Pick<
  ComponentProps<typeof ConfirmContent>,
  | 'className'
  | 'title'
  | 'description'
  | 'note'
  | 'children'
  | 'cancelLabel'
  | 'confirmLabel'
  | 'icon'
  | 'destructive'
  | 'disabled'
  | 'finalFocus'
> {
  open: boolean
  onOpenChange: (open: boolean) => void
  onOpenChangeComplete?: ((open: boolean) => void) | undefined
  /** Replaces `confirmLabel` while the action is running. */
  busyLabel?: string
  /** Shown if the action fails with an error that has no text for people. */
  failure?: string
  /**
   * The action. The dialog waits for it and then closes. If it fails, the reason is shown as a toast and the dialog
   * stays open. It also stays open if the action resolves to `false`, because the caller has shown the reason.
   */
  onConfirm: () => unknown
  /** The button that opens the dialog, unless the caller opens it. */
  trigger?: ReactNode
}

/**
 * Asks for confirmation before an action. The texts may change as soon as the action runs or the dialog closes: it keeps
 * the last ones.
 */
export function Confirm(props: ConfirmProps) {
  const { open, onOpenChange, onOpenChangeComplete, trigger } = props
  const { isRunning: isBusy, run } = useSingleChange()
  const isBlocked = useBlocksClosing(isBusy)
  const shown = useLastWhileOpen(open && !isBusy, props)
  // The dialog is closed within the action. `run` resolves to false if the action has removed this component, such as the deleted
  // record's row, although the caller still holds the dialog's open state.
  const confirm = () =>
    run(async () => {
      if ((await props.onConfirm()) !== false) onOpenChange(false)
    }, props.failure)
  return (
    <AlertDialog
      open={open}
      onOpenChange={(next) => !isBlocked && onOpenChange(next)}
      onOpenChangeComplete={onOpenChangeComplete}
    >
      {trigger}
      <ConfirmContent
        className={props.className}
        title={shown.title}
        description={shown.description}
        note={shown.note}
        cancelLabel={shown.cancelLabel}
        confirmLabel={(isBusy && shown.busyLabel) || shown.confirmLabel}
        icon={shown.icon}
        destructive={shown.destructive}
        disabled={shown.disabled}
        finalFocus={shown.finalFocus}
        busy={isBusy}
        cancelDisabled={isBlocked}
        onConfirm={() => void confirm()}
        // React events also bubble to the row that renders this dialog.
        onClick={(event) => event.stopPropagation()}
      >
        {shown.children}
      </ConfirmContent>
    </AlertDialog>
  )
}
