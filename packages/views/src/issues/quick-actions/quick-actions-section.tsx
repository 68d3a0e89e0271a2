import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useActiveQuickActions } from '@quorvel/core/quick-actions/quick-action-data.ts'
import { useState } from 'react'
import { IssueSidebarCollapsible } from '../sidebar/issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../sidebar/issue-sidebar-section-header.tsx'
import { QuickActionBlockedDialog } from './quick-action-blocked-dialog.tsx'
import { QuickActionRow, sidebarRowClass } from './quick-action-row.tsx'

const SHOWN_AT_FIRST = 5

/** The sidebar section with the quick actions for an issue. */
export function QuickActionsSection({ issueId }: { issueId: string }) {
  const { t } = useT('issues')
  const { actions, isLoadingError, refetch } = useActiveQuickActions(useWorkspaceId())
  const [open, setOpen] = useState(true)
  const [isShowingAll, setIsShowingAll] = useState(false)
  const [blocked, setBlocked] = useState<QuickAction | null>(null)
  if (actions.length === 0 && !isLoadingError) return null

  const shown = isShowingAll ? actions : actions.slice(0, SHOWN_AT_FIRST)
  const hidden = actions.length - shown.length
  return (
    <section>
      <IssueSidebarSectionHeader
        title={t(($) => $.detail.section_quick_actions)}
        open={open}
        onOpenChange={setOpen}
        count={actions.length}
        countWhenOpen={hidden > 0}
      />
      <IssueSidebarCollapsible open={open} className="px-3">
        {isLoadingError && (
          <button type="button" className={cn(sidebarRowClass, 'text-muted-foreground')} onClick={() => void refetch()}>
            {t(($) => $.detail.section_load_failed_retry)}
          </button>
        )}
        {shown.map((action) => (
          <QuickActionRow key={action.id} action={action} issueId={issueId} onBlocked={setBlocked} />
        ))}
        {hidden > 0 && (
          <button
            type="button"
            className={cn(sidebarRowClass, 'text-muted-foreground hover:text-foreground')}
            onClick={() => setIsShowingAll(true)}
          >
            {t(($) => $.detail.quick_actions_more, { count: hidden })}
          </button>
        )}
      </IssueSidebarCollapsible>
      <QuickActionBlockedDialog action={blocked} onClose={() => setBlocked(null)} />
    </section>
  )
}
