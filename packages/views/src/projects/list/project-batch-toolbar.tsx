/*
 * Draws the bar of bulk actions for the selected projects (pin, archive or restore, delete) and
 * the dialogs that go with them. The selection itself belongs to the caller: each action reads
 * `rows` and ends with `onClear`. Restore is offered when every selected project is archived,
 * while a mixed selection gets archive instead. The delete dialog can also hand over to archiving,
 * which then starts with `immediate` set.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCreatePin } from '@quorvel/core/pins/pin-data.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Archive, ArchiveRestore, Pin, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { CollectionBatchBar } from '../../layout/collection-list/collection-batch-bar.tsx'
import { DeleteProjectsDialog } from '../components/delete-projects-dialog.tsx'
import { useArchiveProjects } from '../components/use-archive-projects.tsx'
import { useRestoreProjects } from '../components/use-restore-projects.ts'

interface ProjectBatchToolbarProps {
  /** The selected projects. */
  rows: readonly Project[]
  pinnedIds: ReadonlySet<string>
  /** Whether the user may delete all selected projects. */
  canDelete: boolean
  /** True for guests, who can only pin projects. */
  readOnly: boolean
  onClear: () => void
}

export function ProjectBatchToolbar({ rows, pinnedIds, canDelete, readOnly, onClear }: ProjectBatchToolbarProps) {
  const { t } = useT('projects')
  const { mutate: pin } = useCreatePin()
  const restore = useRestoreProjects()
  const { requestArchive, dialog } = useArchiveProjects()
  const [isDeleteOpen, setDeleteOpen] = useState(false)
  // Projects that are already pinned are left out. With three rows, one of them pinned, `pinAll`
  // makes two calls; with all of them pinned, the button is hidden.
  const unpinned = rows.filter(({ id }) => !pinnedIds.has(id))

  const pinAll = () => {
    // The pins are sent without waiting for an answer, so the selection is cleared at once, unlike
    // in `restoreAll`.
    for (const { id } of unpinned) pin({ item_type: 'project', item_id: id })
    onClear()
  }
  const restoreAll = async () => {
    // The restores run side by side. If one of these promises rejects, `onClear` isn't reached and
    // the rows stay selected.
    await Promise.all(rows.map(restore))
    onClear()
  }
  return (
    <>
      <CollectionBatchBar count={rows.length} onClear={onClear}>
        {unpinned.length > 0 && (
          <Button variant="ghost" size="sm" onClick={pinAll}>
            <Pin />
            {t(($) => $.page.pin)}
          </Button>
        )}
        {readOnly ? null : rows.every(({ archived_at: archivedAt }) => archivedAt) ? (
          <Button variant="ghost" size="sm" onClick={() => void restoreAll()}>
            <ArchiveRestore />
            {t(($) => $.page.restore)}
          </Button>
        ) : (
          <Button variant="ghost" size="sm" onClick={() => void requestArchive(rows, { onArchived: onClear })}>
            <Archive />
            {t(($) => $.page.archive)}
          </Button>
        )}
        {canDelete && (
          <Button variant="ghost" size="sm" className="text-destructive" onClick={() => setDeleteOpen(true)}>
            <Trash2 />
            {t(($) => $.page.delete)}
          </Button>
        )}
      </CollectionBatchBar>
      {/* Outside the bar, because the bar unmounts when the last selected row disappears. */}
      <DeleteProjectsDialog
        rows={rows}
        open={isDeleteOpen}
        onOpenChange={setDeleteOpen}
        onDeleted={onClear}
        onArchiveInstead={() => void requestArchive(rows, { immediate: true, onArchived: onClear })}
      />
      {dialog}
    </>
  )
}
