/*
 * Lists the consequences of archiving one or more projects and waits for a decision. The caller
 * owns the state: it opens the dialog, does the archiving after `onConfirm`, and closes it through
 * `open`. While `isArchiving` is true, both buttons are disabled, so the request can't be
 * confirmed twice.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { countOpenIssues } from '@quorvel/core/projects/project-rules.ts'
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

interface ArchiveProjectsDialogProps {
  open: boolean
  projects: readonly Project[]
  /**
   * The line about autopilots is left out when this is 0.
   */
  autopilotCount: number
  /** The dialog can't be closed while this is true. */
  isArchiving: boolean
  /**
   * Confirming doesn't close the dialog, which stays until the caller sets `open` to false.
   */
  onConfirm: () => void
  /**
   * Called by the cancel button and when the dialog itself asks to close.
   */
  onClose: () => void
}

/** Asks for confirmation before archiving projects, and says what would be affected. */
export function ArchiveProjectsDialog({
  open,
  projects,
  autopilotCount,
  isArchiving,
  onConfirm,
  onClose,
}: ArchiveProjectsDialogProps) {
  const { t } = useT('projects')
  // A project with 7 issues, 5 of them done, counts as 2. At 0 the line is omitted.
  const openIssues = countOpenIssues(projects)
  // Exactly one project is named in the title. Several are counted, and so is an empty list, where
  // `first` is undefined.
  const [first, ...others] = projects
  return (
    <Dialog open={open} isBusy={isArchiving} onOpenChange={(next) => !next && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            {first && others.length === 0
              ? t(($) => $.archive.dialog_title, { name: first.title })
              : t(($) => $.archive.dialog_title_count, { count: projects.length })}
          </DialogTitle>
          <DialogDescription>{t(($) => $.archive.dialog_description)}</DialogDescription>
        </DialogHeader>
        <ul className="flex list-disc flex-col gap-1 pl-5 text-body marker:text-faint-foreground">
          {openIssues > 0 && <li>{t(($) => $.archive.dialog_open_issues, { count: openIssues })}</li>}
          {autopilotCount > 0 && <li>{t(($) => $.archive.dialog_autopilots, { count: autopilotCount })}</li>}
          <li>{t(($) => $.archive.dialog_restore_hint)}</li>
        </ul>
        <DialogFooter>
          <Button variant="outline" disabled={isArchiving} onClick={onClose}>
            {t(($) => $.archive.cancel)}
          </Button>
          <Button loading={isArchiving} disabled={isArchiving} onClick={onConfirm}>
            <Archive />
            {t(($) => $.archive.confirm)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
