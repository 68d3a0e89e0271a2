import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Pause, Play, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { CollectionBatchBar } from '../../layout/collection-list/collection-batch-bar.tsx'
import { DeleteAutopilotsDialog } from './delete-autopilots-dialog.tsx'
import { useSetStatus } from './use-set-status.ts'

interface AutopilotBatchToolbarProps {
  /** The selected rows that match the current filters. */
  rows: readonly Autopilot[]
  onClear: () => void
}

export function AutopilotBatchToolbar({ rows, onClear }: AutopilotBatchToolbarProps) {
  const { t } = useT('autopilots')
  const setStatus = useSetStatus()
  const [isDeleteOpen, setDeleteOpen] = useState(false)
  return (
    <>
      <CollectionBatchBar count={rows.length} onClear={onClear}>
        {rows.some(({ status }) => status === 'active') && (
          <Button variant="ghost" size="sm" onClick={() => void setStatus(rows, 'paused')}>
            <Pause />
            {t(($) => $.actions.pause)}
          </Button>
        )}
        {rows.some(({ status }) => status === 'paused') && (
          <Button variant="ghost" size="sm" onClick={() => void setStatus(rows, 'active')}>
            <Play />
            {t(($) => $.actions.resume)}
          </Button>
        )}
        <Button variant="ghost" size="sm" className="text-destructive" onClick={() => setDeleteOpen(true)}>
          <Trash2 />
          {t(($) => $.actions.delete)}
        </Button>
      </CollectionBatchBar>
      {/* The dialog is outside the toolbar. The toolbar unmounts when the selected rows disappear, but deleting them
          can still fail after that. */}
      <DeleteAutopilotsDialog rows={rows} open={isDeleteOpen} onOpenChange={setDeleteOpen} onDeleted={onClear} />
    </>
  )
}
