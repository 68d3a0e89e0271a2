/*
 * Gives a row of the skill list its menu and mounts the dialog of the chosen action next to it.
 * `show` connects the two: a menu item names a dialog, which is then mounted and opened. Which
 * items appear depends on the user's edit right and on the skill's origin.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { isRefreshableOrigin, type SkillRow } from '@quorvel/core/skills/skill-list.ts'
import { readOrigin } from '@quorvel/core/skills/skill-origin.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Bot, ExternalLink, RefreshCw, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { CollectionRowMenu } from '../../layout/collection-list/collection-row-menu.tsx'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { AddToAgentDialog } from '../actions/add-to-agent-dialog.tsx'
import { DeleteSkillsDialog } from '../actions/delete-skills-dialog.tsx'
import { RefreshSkillDialog } from '../actions/refresh-skill-dialog.tsx'
import type { SkillActionsContext } from '../use-skill-surroundings.ts'

/** The menu for a skill in the list. Opens by its button or a right-click. */
export function SkillRowActions({ row, context }: { row: SkillRow; context: SkillActionsContext }) {
  const { t } = useT('skills')
  const { t: ofCommon } = useT('common')
  const navigate = useIntentNavigate()
  const paths = useWorkspacePaths()
  // The dialog that is mounted. None until it is needed, because the list can have hundreds of rows.
  const [dialog, setDialog] = useState<'add' | 'refresh' | 'delete'>()
  // Separate from `dialog`, because closing changes only this. The dialog stays mounted while
  // closed, so it isn't torn out in the middle of closing.
  const [isOpen, setOpen] = useState(false)
  // Sets both states in one click handler, which React renders together. The dialog therefore
  // appears already open.
  const show = (next: typeof dialog) => {
    setDialog(next)
    setOpen(true)
  }
  const { skill, canEdit } = row
  // Read once for two uses: deciding whether the menu offers a refresh, and telling the dialog
  // where the skill comes from.
  const origin = readOrigin(skill)
  // Opening and adding to agents are offered to everyone. Deleting needs the edit right, and
  // refreshing needs a refreshable origin as well. The separator sits inside the condition for
  // deletion, so the menu doesn't end in a line when that item is missing. The delete dialog takes
  // a list, so it gets this one row in an array.
  return (
    <>
      <CollectionRowMenu label={t(($) => $.actions.row_menu)} contentClassName="w-auto">
        <DropdownMenuItem onClick={() => navigate(paths.skillDetail(skill.id), 'foreground-tab', skill.name)}>
          <ExternalLink />
          {ofCommon(($) => $.navigation.open_in_new_tab)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={() => show('add')}>
          <Bot />
          {t(($) => $.actions.add_to_agent)}
        </DropdownMenuItem>
        {canEdit && isRefreshableOrigin(origin) && (
          <DropdownMenuItem onClick={() => show('refresh')}>
            <RefreshCw />
            {t(($) => $.actions.refresh)}
          </DropdownMenuItem>
        )}
        {canEdit && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive" onClick={() => show('delete')}>
              <Trash2 />
              {t(($) => $.actions.delete)}
            </DropdownMenuItem>
          </>
        )}
      </CollectionRowMenu>
      {dialog === 'add' && <AddToAgentDialog skills={[skill]} context={context} open={isOpen} onOpenChange={setOpen} />}
      {dialog === 'refresh' && (
        <RefreshSkillDialog skill={skill} origin={origin} wsId={context.wsId} open={isOpen} onOpenChange={setOpen} />
      )}
      {dialog === 'delete' && (
        <DeleteSkillsDialog rows={[row]} wsId={context.wsId} open={isOpen} onOpenChange={setOpen} />
      )}
    </>
  )
}
