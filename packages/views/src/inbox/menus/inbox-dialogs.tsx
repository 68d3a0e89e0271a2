/*
 * Two confirmation dialogs that differ in who does the work. The delete dialog sends its request
 * itself and reports success through `onDeleted` and then `onClose`, while a failure adds an error
 * text. The archive-all dialog sends nothing: it picks its texts and hands the decision to
 * `onConfirm`.
 */
import { useDeleteInbox } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/alert-dialog.tsx'
import { useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'
import type { InboxMenuView } from './use-inbox-item-actions.ts'

interface InboxDeleteDialogProps {
  open?: boolean
  item: InboxItem
  view: InboxMenuView
  onClose: () => void
  /**
   * Runs only after the request has succeeded, and before `onClose`.
   */
  onDeleted: (id: string) => void
  onOpenChangeComplete?: (open: boolean) => void
}

/** Asks for confirmation before a notification is deleted permanently. Stays open during the request, and if it fails. */
export function InboxDeleteDialog({
  open = true,
  item,
  view,
  onClose,
  onDeleted,
  onOpenChangeComplete,
}: InboxDeleteDialogProps) {
  const { t } = useT('inbox')
  // The promise form rejects on failure, which lets `confirm` wait for the result and catch the
  // error.
  const { mutateAsync: request, isPending } = useDeleteInbox()
  const [hasFailed, setFailed] = useState(false)
  const confirm = async () => {
    // Removes the error of an earlier attempt, so that it isn't visible during a retry.
    setFailed(false)
    try {
      await request(item.id)
    } catch {
      setFailed(true)
      return
    }
    onDeleted(item.id)
    onClose()
  }
  // The view matters only for a notification with an issue. In the archive such an item gets
  // `issue_description`, and one without an issue gets `description` in either view.
  const description = item.issue_id
    ? view === 'inbox'
      ? t(($) => $.delete_dialog.active_issue_description)
      : t(($) => $.delete_dialog.issue_description)
    : t(($) => $.delete_dialog.description)
  // A request to close is ignored while `isPending`, so the dialog can't vanish before the outcome
  // is known.
  return (
    <AlertDialog
      open={open}
      onOpenChange={(next) => !next && !isPending && onClose()}
      {...(onOpenChangeComplete && { onOpenChangeComplete })}
    >
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.delete_dialog.title)}</AlertDialogTitle>
          <AlertDialogDescription>{description}</AlertDialogDescription>
        </AlertDialogHeader>
        <p className="text-body font-medium wrap-anywhere">{item.title}</p>
        {hasFailed && (
          <p role="alert" className="text-body text-destructive">
            {t(($) => $.errors.delete_failed)}
          </p>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isPending}>{t(($) => $.delete_dialog.cancel)}</AlertDialogCancel>
          <AlertDialogAction variant="destructive" loading={isPending} onClick={() => void confirm()}>
            {t(($) => $.context_menu.delete)}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}

interface InboxArchiveAllDialogProps {
  open: boolean
  /** The number of rows that will be archived. */
  count: number
  onClose: () => void
  onConfirm: () => void
}

/** Asks for confirmation before all notifications are archived. */
export function InboxArchiveAllDialog({ open, count, onClose, onConfirm }: InboxArchiveAllDialogProps) {
  const { t } = useT('inbox')
  // A count of 12 selects the text that contains the number, and 0 selects the one without it.
  return (
    <Confirm
      open={open}
      onOpenChange={onClose}
      destructive
      title={t(($) => $.archive_all_dialog.title)}
      description={
        count > 0
          ? t(($) => $.archive_all_dialog.description_count, { count })
          : t(($) => $.archive_all_dialog.description)
      }
      cancelLabel={t(($) => $.archive_all_dialog.cancel)}
      confirmLabel={t(($) => $.archive_all_dialog.confirm)}
      onConfirm={onConfirm}
    />
  )
}
