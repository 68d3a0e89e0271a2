import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ChevronRight, Plus } from 'lucide-react'
import type { MouseEventHandler } from 'react'
import { useStore } from 'zustand'
import { revealInRow } from '../../layout/collection-list/reveal-in-row.ts'
import { SelectionCheckbox } from '../../layout/collection-list/selection-checkbox.tsx'
import { useIssueSurfaceSelectionApi } from '../surface/context/selection.tsx'
import { StatusHeading } from '../glyphs/status-heading.tsx'

interface GroupHeaderProps {
  status: string
  /** The ids of the loaded issues. */
  issueIds: readonly string[]
  /** The number of issues according to the server. */
  total: number
  isExpanded: boolean
  isDropTarget: boolean
  onToggle: MouseEventHandler<HTMLElement>
  /** Undefined if no issue can be created here. */
  onCreate: (() => void) | undefined
}

/** The heading of a group, which stays visible while its rows scroll. */
export function GroupHeader({
  status,
  issueIds,
  total,
  isExpanded,
  isDropTarget,
  onToggle,
  onCreate,
}: GroupHeaderProps) {
  const { t } = useT('issues')
  const createLabel = t(($) => $.list.add_issue_tooltip)
  return (
    <div className="sticky top-0 z-10 bg-page-canvas pt-2 pb-0.5 pl-2">
      <div
        data-slot="issue-group-header"
        data-qv="issue-group-header"
        data-status={status}
        data-menu-row
        data-drop={isDropTarget || undefined}
        className="group/header relative flex h-[var(--issue-group-header-height,2.5rem)] items-center rounded-issue-group-header bg-surface-sunken pr-1.5 data-drop:inset-ring-2 data-drop:inset-ring-ring"
      >
        <GroupCheckbox status={status} issueIds={issueIds} />
        <button
          type="button"
          aria-expanded={isExpanded}
          onClick={onToggle}
          className="flex h-full min-w-0 flex-1 items-center gap-2 rounded-issue-group-header pl-2 text-left focus-inset"
        >
          <ChevronRight
            size={14}
            data-open={isExpanded || undefined}
            className="flex-none text-faint-foreground transition-transform duration-fast data-open:rotate-90"
          />
          <StatusHeading status={status} count={total} />
        </button>
        {onCreate && (
          <DeferredTooltip
            content={createLabel}
            trigger={
              <Button variant="ghost" size="icon-xs" aria-label={createLabel} onClick={onCreate}>
                <Plus />
              </Button>
            }
          />
        )}
      </div>
    </div>
  )
}

/** Replaces the status icon on hover, like the checkbox of a row replaces its priority. Nothing moves. */
function GroupCheckbox({ status, issueIds }: Pick<GroupHeaderProps, 'status' | 'issueIds'>) {
  const labelOf = useStatusLabel(useWorkspaceId())
  const selection = useIssueSurfaceSelectionApi()
  const checked = useStore(selection, ({ selectedIds }) => {
    if (selectedIds.size === 0 || issueIds.length === 0) return false
    return issueIds.every((id) => selectedIds.has(id)) || (issueIds.some((id) => selectedIds.has(id)) && 'mixed')
  })
  if (issueIds.length === 0) return null
  return (
    <SelectionCheckbox
      label={labelOf(status)}
      checked={checked}
      isReachable
      className={cn('absolute left-[29px] z-1', revealInRow)}
      onToggle={() => {
        const { select, deselect } = selection.getState()
        if (checked === true) deselect(issueIds)
        else select(issueIds)
      }}
    />
  )
}
