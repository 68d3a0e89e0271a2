/*
 * Updates several skills from their sources, one request at a time, and shows the progress on its
 * button. `updateAll` counts failures instead of stopping at them, then refreshes the cached
 * lists, closes the dialog and reports the outcome in a toast. `position` is both the progress
 * number and the busy flag that locks the dialog and its buttons.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { refreshSkillsAndAgents } from '@quorvel/core/skills/skill-cache.ts'
import type { SkillRow } from '@quorvel/core/skills/skill-list.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { RefreshCw, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'

interface UpdateSkillsDialogProps {
  /** The selected skills that can be updated from their source. */
  rows: readonly SkillRow[]
  /** How many selected skills can't be updated. */
  skippedCount: number
  wsId: string
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Called when all skills have been updated without an error. */
  onUpdated: () => void
}

export function UpdateSkillsDialog({
  rows,
  skippedCount,
  wsId,
  open,
  onOpenChange,
  onUpdated,
}: UpdateSkillsDialogProps) {
  const { t } = useT('skills')
  const client = useQueryClient()
  /** Number of the skill that is being updated, starting with 1. 0 if no update is running. */
  const [position, setPosition] = useState(0)
  const isUpdating = position > 0

  // Works on the `rows` of the render in which the button was clicked, so the loop and the counts
  // stay consistent even if the selection changes meanwhile.
  const updateAll = async () => {
    let failed = 0
    for (const [index, { skill }] of rows.entries()) {
      setPosition(index + 1)
      // The error is swallowed here so that the remaining skills still get their turn.
      await api.refreshSkill(skill.id).catch(() => (failed += 1))
    }
    // Runs once after the loop and also after failures, since some of the skills may have been
    // updated.
    refreshSkillsAndAgents(client, wsId)
    // With 5 rows and 2 failures, `count` is 3 and the partial toast gets both numbers.
    // `onUpdated` is then not called.
    const count = rows.length - failed
    onOpenChange(false)
    if (failed > 0) toast.error(t(($) => $.actions.update_partial_toast, { count, failed }))
    else {
      toast.success(t(($) => $.actions.updated_toast, { count }))
      onUpdated()
    }
    // Brings back the confirm label and unlocks the buttons for the next time the dialog opens.
    setPosition(0)
  }

  return (
    <Dialog open={open} isBusy={isUpdating} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t(($) => $.actions.update_dialog_title)}</DialogTitle>
        </DialogHeader>
        <ul className="list-disc pl-5 text-muted-foreground">
          <li>{t(($) => $.actions.update_summary_selected, { count: rows.length })}</li>
          {skippedCount > 0 && <li>{t(($) => $.actions.update_summary_skipped, { count: skippedCount })}</li>}
        </ul>
        <Notice tone="warning" icon={<TriangleAlert />}>
          {t(($) => $.detail.refresh.dialog.warning)}
        </Notice>
        <DialogFooter>
          <Button variant="outline" disabled={isUpdating} onClick={() => onOpenChange(false)}>
            {t(($) => $.actions.cancel)}
          </Button>
          <Button loading={isUpdating} disabled={rows.length === 0} onClick={() => void updateAll()}>
            <RefreshCw />
            {isUpdating
              ? t(($) => $.actions.update_updating, { done: position, total: rows.length })
              : t(($) => $.actions.update_confirm, { count: rows.length })}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
