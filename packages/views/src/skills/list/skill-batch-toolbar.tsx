/*
 * Shows the actions for the selected skills and holds the dialogs that carry them out. The
 * selection arrives as rows, from which the render derives the updatable subset and whether
 * deletion is allowed. One `dialog` state decides which of the dialogs is open, so two can't be
 * open together. Updating and deleting report back through `onClear`, while adding to agents
 * leaves the selection alone.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isRefreshableOrigin, type SkillRow } from '@quorvel/core/skills/skill-list.ts'
import { readOrigin } from '@quorvel/core/skills/skill-origin.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Bot, RefreshCw, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { CollectionBatchBar } from '../../layout/collection-list/collection-batch-bar.tsx'
import { AddToAgentDialog } from '../actions/add-to-agent-dialog.tsx'
import { DeleteSkillsDialog } from '../actions/delete-skills-dialog.tsx'
import { UpdateSkillsDialog } from '../actions/update-skills-dialog.tsx'
import type { SkillActionsContext } from '../use-skill-surroundings.ts'

/**
 * Needs both the right to edit and an origin that can be refreshed. A row that lacks either is
 * left out of an update.
 */
const isUpdatable = ({ canEdit, skill }: SkillRow) => canEdit && isRefreshableOrigin(readOrigin(skill))

interface SkillBatchToolbarProps {
  /** The selected skills, without those that are hidden by a filter. */
  rows: readonly SkillRow[]
  context: SkillActionsContext
  onClear: () => void
}

export function SkillBatchToolbar({ rows, context, onClear }: SkillBatchToolbarProps) {
  const { t } = useT('skills')
  const [dialog, setDialog] = useState<'add' | 'update' | 'delete'>()
  // Rows that can't be updated are skipped instead of blocking the action. With 5 selected rows of
  // which 3 pass, the dialog gets those 3 and a `skippedCount` of 2.
  const updatable = rows.filter(isUpdatable)
  // Deletion is all or nothing, unlike updating: one row without edit rights disables the button
  // for the whole selection.
  const canDelete = rows.every(({ canEdit }) => canEdit)
  // Gives a dialog its controlled open state. Closing it resets the state to undefined, which
  // matches none of the names.
  const openProps = (name: typeof dialog) => ({
    open: dialog === name,
    onOpenChange: (open: boolean) => setDialog(open ? name : undefined),
  })
  // The disabled buttons stay focusable, so that keyboard users can also reach the hint that gives
  // the reason. The label is `false` while the action is available.
  return (
    <>
      <CollectionBatchBar count={rows.length} onClear={onClear}>
        <Button variant="ghost" size="sm" onClick={() => setDialog('add')}>
          <Bot />
          {t(($) => $.actions.add_to_agent)}
        </Button>
        <TooltipHint label={updatable.length === 0 && t(($) => $.actions.update_none)}>
          <Button
            variant="ghost"
            size="sm"
            disabled={updatable.length === 0}
            focusableWhenDisabled
            onClick={() => setDialog('update')}
          >
            <RefreshCw />
            {t(($) => $.actions.update)}
          </Button>
        </TooltipHint>
        <TooltipHint label={!canDelete && t(($) => $.actions.delete_no_permission)}>
          <Button
            variant="ghost"
            size="sm"
            className="text-destructive"
            disabled={!canDelete}
            focusableWhenDisabled
            onClick={() => setDialog('delete')}
          >
            <Trash2 />
            {t(($) => $.actions.delete)}
          </Button>
        </TooltipHint>
      </CollectionBatchBar>
      {/* Outside the bar, because the bar unmounts when the last selected row disappears, and the deletion can still fail. */}
      <AddToAgentDialog skills={rows.map(({ skill }) => skill)} context={context} {...openProps('add')} />
      <UpdateSkillsDialog
        rows={updatable}
        skippedCount={rows.length - updatable.length}
        wsId={context.wsId}
        onUpdated={onClear}
        {...openProps('update')}
      />
      <DeleteSkillsDialog rows={rows} wsId={context.wsId} onDeleted={onClear} {...openProps('delete')} />
    </>
  )
}
