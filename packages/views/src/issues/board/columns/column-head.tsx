import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Plus } from 'lucide-react'
import { memo } from 'react'
import { isStatusGroup, type BoardGroup, type CreateDefaults } from '../../grouping/board-group.ts'
import { WorkflowStepHandlerBadge } from './column-handoff.tsx'
import { HideStatusMenu } from './hide-status-menu.tsx'
import { BoardGroupHeading } from './board-group-heading.tsx'

interface ColumnHeadProps {
  group: BoardGroup
  count: number
  /** The id of the project whose board this is. New issues then belong to that project. */
  projectId?: string
  /** Undefined if no issue can be created in this column. */
  onCreateIssue?: (defaults: CreateDefaults) => void
}

export const ColumnHead = memo(function ColumnHead({ group, count, projectId, onCreateIssue }: ColumnHeadProps) {
  const { t } = useT('issues')
  const { t: tCommon } = useT('common')
  const label = t(($) => $.board.add_issue_tooltip)
  // Mounted after the first paint, because the menu is only visible on hover.
  const hasMenu = useIsPainted()
  return (
    <header className="flex h-10 flex-none items-center gap-2 pr-2.5 pl-4">
      <BoardGroupHeading group={group} count={count} />
      {/* The handoff is cut off before the title. The minimum width is that of the other buttons and its icon. */}
      <span className="ml-auto flex min-w-12 shrink-999 items-center justify-end has-data-[size=xs]:min-w-20">
        {isStatusGroup(group) && (
          <>
            <WorkflowStepHandlerBadge status={group.status} />
            <span className="flex min-w-(--button-height-xs) flex-none opacity-0 in-[[data-qv=board-column]:hover]:opacity-100 has-focus-visible:opacity-100 has-data-popup-open:opacity-100">
              {hasMenu && <HideStatusMenu status={group.status} label={tCommon(($) => $.more_actions)} />}
            </span>
          </>
        )}
        {onCreateIssue && (
          <DeferredTooltip
            content={label}
            trigger={
              <Button
                variant="ghost"
                size="icon-xs"
                aria-label={label}
                onClick={() => onCreateIssue({ ...group.createData, ...(projectId && { project_id: projectId }) })}
              >
                <Plus />
              </Button>
            }
          />
        )}
      </span>
    </header>
  )
})
