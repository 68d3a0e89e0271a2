import { childIssueProgressOptions, childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { subIssueCreateDefaults } from '@quorvel/core/issues/sub-issue-defaults.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useCallback, useRef } from 'react'
import { SystemWakeupChips } from '../../../issue-wakeups/system/system-wakeup-chips.tsx'
import { SubIssuesAgentWorkingChip } from '../../../runs/activity/sub-issues-agent-working-chip.tsx'
import { SubIssueProgress } from '../../chips/sub-issue-progress.tsx'
import { useIssueSurfaceActionsOptional } from '../../surface/context/surface-actions.tsx'
import { SubIssueBatchBar } from './sub-issue-batch-bar.tsx'
import { SubIssueDisplayPopover } from './sub-issue-display-popover.tsx'
import { SubIssueList } from './sub-issue-list.tsx'

export function SubIssues({ issue, id }: { issue: Issue; id?: string }) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  /** Whether the first button for adding has the focus. The second one takes its place after the first sub-issue. */
  const isAddFocused = useRef(false)
  const takeFocus = useCallback((button: HTMLElement | null) => {
    if (isAddFocused.current) button?.focus()
    isAddFocused.current = false
  }, [])
  const actions = useIssueSurfaceActionsOptional()
  const { data: children } = useQuery(childIssuesOptions(ws, issue.id))
  const hasChildren = children !== undefined && children.length > 0
  const { data: progress } = useQuery({ ...childIssueProgressOptions(ws), enabled: hasChildren })
  const { data: properties = [] } = useQuery(propertyListOptions(ws))
  if (!children || (isGuest && !hasChildren)) return null

  const add = () => actions?.createIssue(subIssueCreateDefaults(issue))
  const label = t(($) => $.detail.add_sub_issue)
  const onFocus = () => (isAddFocused.current = true)
  const onBlur = () => (isAddFocused.current = false)
  if (!hasChildren)
    return (
      <Button
        variant="ghost"
        size="sm"
        className="-ml-2.5 self-start font-normal"
        {...{ onFocus, onBlur }}
        onClick={add}
      >
        <Plus />
        {label}
      </Button>
    )
  const done = children.filter((child) => issueStatusCategory(child) === 'done').length
  return (
    <section id={id} className="group/sub-issues mt-1 flex flex-col gap-1.5">
      <SubIssueBatchBar issues={children} />
      <header className="flex h-7 items-center gap-2">
        <h2 className="flex-none text-label">{t(($) => $.detail.sub_issues_label)}</h2>
        <SubIssueProgress done={done} total={children.length} />
        <SubIssuesAgentWorkingChip parentIssueId={issue.id} />
        {!isGuest && <SystemWakeupChips workspaceId={ws} issueId={issue.id} />}
        <div className="-mr-1 ml-auto flex items-center">
          <SubIssueDisplayPopover workspaceProperties={properties} />
          {!isGuest && (
            <IconButton ref={takeFocus} size="icon-xs" label={label} tooltipSide="bottom" onClick={add}>
              <Plus />
            </IconButton>
          )}
        </div>
      </header>
      <SubIssueList issues={children} progress={progress} properties={properties} />
    </section>
  )
}
