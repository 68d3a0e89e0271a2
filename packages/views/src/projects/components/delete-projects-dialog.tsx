/*
 * Shows a confirmation dialog and, once confirmed, deletes the given projects one after the other.
 * `isDeleting` is set for the whole run and disables the buttons. Success closes the dialog and
 * then calls `onDeleted`; a failure ends the run, shows a toast and leaves the dialog open for
 * another try. The caller owns `open` and has to follow `onOpenChange`.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ProjectDeletionOfflineError, useDeleteProject } from '@quorvel/core/projects/project-mutations.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { Archive } from 'lucide-react'
import { useRef, useState } from 'react'
import { toast } from 'sonner'

interface DeleteProjectsDialogProps {
  rows: readonly Project[]
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Called after all projects were deleted. */
  onDeleted?: () => void
  /** If set, the dialog offers to archive the projects instead of deleting them. */
  onArchiveInstead?: () => void
}

/** Asks for confirmation before deleting projects permanently. */
export function DeleteProjectsDialog({
  rows,
  open,
  onOpenChange,
  onDeleted,
  onArchiveInstead,
}: DeleteProjectsDialogProps) {
  const { t } = useT('projects')
  const { mutateAsync: deleteProject } = useDeleteProject()
  const failureText = useFailureText()
  const cancelButton = useRef<HTMLButtonElement>(null)
  const [isDeleting, setDeleting] = useState(false)
  // One project that isn't archived yet is enough for the offer. With one archived and one active
  // row it appears; with two archived rows it is undefined, which hides both the hint and the
  // button.
  const archiveInstead = rows.some(({ archived_at }) => !archived_at) ? onArchiveInstead : undefined

  const deleteAll = async () => {
    // Ignores a second confirmation while a run is in progress, in addition to the disabled
    // button.
    if (isDeleting) return
    setDeleting(true)
    try {
      // Each request waits for the one before. If the second of three fails, the first project
      // stays deleted, the third is never requested, and the two callbacks below are skipped.
      for (const { id } of rows) await deleteProject(id)
      onOpenChange(false)
      onDeleted?.()
    } catch (error) {
      // Being offline has its own error class and its own text; `failureText` words the other
      // errors.
      const isOffline = error instanceof ProjectDeletionOfflineError
      toast.error(isOffline ? t(($) => $.delete_dialog.offline_error) : failureText(error))
    } finally {
      // Runs after success and failure alike. Without it, the buttons would stay disabled after an
      // error and nobody could retry or cancel.
      setDeleting(false)
    }
  }
  return (
    <Dialog open={open} isBusy={isDeleting} onOpenChange={onOpenChange}>
      {/* Cancel gets the focus. If the first button had it, an Enter pressed too early would archive the projects. */}
      <DialogContent initialFocus={cancelButton}>
        <DialogHeader>
          <DialogTitle>{t(($) => $.delete_dialog.title)}</DialogTitle>
          <DialogDescription>{t(($) => $.delete_dialog.description)}</DialogDescription>
        </DialogHeader>
        {archiveInstead && (
          <p className="flex items-center gap-2 rounded-md bg-muted px-3 py-2 text-label font-normal">
            <Archive size={16} className="flex-none text-muted-foreground" />
            {t(($) => $.delete_dialog.archive_hint)}
          </p>
        )}
        <DialogFooter>
          {archiveInstead && (
            <Button
              variant="ghost"
              className="sm:mr-auto"
              disabled={isDeleting}
              onClick={() => {
                // The dialog closes itself first, because `onArchiveInstead` takes no arguments
                // and can't tell it to close.
                onOpenChange(false)
                archiveInstead()
              }}
            >
              {t(($) => $.delete_dialog.archive_instead)}
            </Button>
          )}
          <Button ref={cancelButton} variant="outline" disabled={isDeleting} onClick={() => onOpenChange(false)}>
            {t(($) => $.delete_dialog.cancel)}
          </Button>
          <Button variant="destructive" loading={isDeleting} disabled={isDeleting} onClick={() => void deleteAll()}>
            {t(($) => $.delete_dialog.confirm)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
