import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useDeleteAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { useState } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

interface DeleteAutopilotsDialogProps {
  rows: readonly Autopilot[]
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Called after all selected autopilots have been deleted. */
  onDeleted?: () => void
}

/** Asks for confirmation before deleting autopilots permanently. */
export function DeleteAutopilotsDialog({ rows, open, onOpenChange, onDeleted }: DeleteAutopilotsDialogProps) {
  const { t } = useT('autopilots')
  const showFailure = useFailureToast()
  const { mutateAsync: deleteAutopilot } = useDeleteAutopilot()
  const [isDeleting, setDeleting] = useState(false)
  // Deleted rows disappear from the list immediately. The dialog keeps its text until the server has responded and while it
  // closes.
  const [asked, setAsked] = useState(rows)
  if (open && !isDeleting && rows.length > 0 && rows !== asked) setAsked(rows)
  const name = asked[0]?.title ?? ''
  const count = asked.length

  const deleteAll = async () => {
    if (isDeleting) return
    setDeleting(true)
    try {
      for (const { id } of asked) await deleteAutopilot(id)
      onOpenChange(false)
      onDeleted?.()
    } catch (error) {
      showFailure(error)
    } finally {
      setDeleting(false)
    }
  }
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isDeleting && onOpenChange(isOpen)}>
      <DialogContent showCloseButton={!isDeleting}>
        <DialogHeader>
          <DialogTitle>
            {count === 1
              ? t(($) => $.actions.delete_dialog.title)
              : t(($) => $.actions.delete_dialog.title_multiple, { count })}
          </DialogTitle>
          <DialogDescription>
            {count === 1
              ? t(($) => $.actions.delete_dialog.description_single, { name })
              : t(($) => $.actions.delete_dialog.description, { count, name })}
          </DialogDescription>
        </DialogHeader>
        <p className="text-label font-normal">{t(($) => $.actions.delete_dialog.warning)}</p>
        <DialogFooter>
          <Button variant="outline" disabled={isDeleting} onClick={() => onOpenChange(false)}>
            {t(($) => $.actions.delete_dialog.cancel)}
          </Button>
          <Button variant="destructive" loading={isDeleting} disabled={isDeleting} onClick={() => void deleteAll()}>
            {isDeleting ? t(($) => $.actions.delete_dialog.deleting) : t(($) => $.actions.delete_dialog.confirm)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
