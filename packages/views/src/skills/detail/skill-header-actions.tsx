/*
 * Builds the menu of actions for a skill. Version history and adding the skill to an agent don't
 * depend on `canEdit`, while refreshing and deleting do. The items only report the click, and the
 * parent opens the matching view or dialog.
 */
import type { SkillOrigin } from '@quorvel/core/api/endpoints/skills.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isRefreshableOrigin } from '@quorvel/core/skills/skill-list.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Bot, History, RefreshCw, Trash2 } from 'lucide-react'
import { MoreActionsMenu } from '../../layout/object-page/more-actions-menu.tsx'

interface SkillHeaderActionsProps {
  origin: SkillOrigin
  canEdit: boolean
  onOpenVersions: () => void
  onAddToAgent: () => void
  onRefresh: () => void
  onDelete: () => void
}

/**
 * Refreshing needs an origin that `isRefreshableOrigin` accepts as well as edit permission, so
 * some editors see a menu without it. The separator is rendered together with the delete item, so
 * that a reader's menu doesn't end with a line.
 */
export function SkillHeaderActions({
  origin,
  canEdit,
  onOpenVersions,
  onAddToAgent,
  onRefresh,
  onDelete,
}: SkillHeaderActionsProps) {
  const { t } = useT('skills')
  return (
    <MoreActionsMenu>
      <DropdownMenuItem onClick={onOpenVersions}>
        <History />
        {t(($) => $.detail.menu.version_history)}
      </DropdownMenuItem>
      <DropdownMenuItem onClick={onAddToAgent}>
        <Bot />
        {t(($) => $.actions.add_to_agent)}
      </DropdownMenuItem>
      {canEdit && isRefreshableOrigin(origin) && (
        <DropdownMenuItem onClick={onRefresh}>
          <RefreshCw />
          {t(($) => $.actions.refresh)}
        </DropdownMenuItem>
      )}
      {canEdit && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={onDelete}>
            <Trash2 />
            {t(($) => $.actions.delete)}
          </DropdownMenuItem>
        </>
      )}
    </MoreActionsMenu>
  )
}
