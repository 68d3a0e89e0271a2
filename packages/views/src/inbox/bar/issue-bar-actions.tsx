import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CircleUserRound } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import { AssigneePicker } from '../../issues/pickers/assignee-picker.tsx'
import type { Assignment } from '../../issues/pickers/assignee-options.tsx'
import { StatusPicker, type StatusPatch } from '../../issues/pickers/status-picker.tsx'
import { QuickActionsMenu } from '../../issues/quick-actions/quick-actions-menu.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'

/** Hides the labels of the buttons if their container is narrow. The icons stay visible. */
const ISSUE_BAR_HIDE_LABEL = {
  'inbox-bar': '@max-[40rem]/inbox-bar:sr-only',
  'issue-header': '@max-[60rem]/issue-header:sr-only',
}

export interface IssueBarActionsProps {
  issue: Issue
  onUpdate: (patch: StatusPatch | Assignment) => void
  onMarkDuplicate?: () => void
  isDuplicate?: boolean
  /** The name of the CSS container whose width determines whether labels are shown. */
  container: keyof typeof ISSUE_BAR_HIDE_LABEL
  /** The side on which tooltips and menus open. */
  side: 'top' | 'bottom'
  onQuickActionRun?: (action: QuickAction, ran: Promise<boolean>) => void
}

/** The status, assignee and quick actions of an issue as a row of buttons. */
export function IssueBarActions({
  issue,
  onUpdate,
  onMarkDuplicate,
  isDuplicate,
  container,
  side,
  onQuickActionRun,
}: IssueBarActionsProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const statusLabel = useStatusLabel(useWorkspaceId())(issue.status)
  const labelClass = cn('truncate', ISSUE_BAR_HIDE_LABEL[container])
  const { assignee_type: type, assignee_id: id } = issue
  const chip = (label: string, action: ShortcutActionId) => ({
    align: 'start' as const,
    side,
    triggerRender: <Button variant="ghost" size="sm" className="max-w-48 min-w-0 flex-initial font-normal" />,
    tooltip: (
      <>
        {label}
        <ActionShortcutKeycaps action={action} />
      </>
    ),
  })
  return (
    <div className="flex min-w-0 items-center gap-0.5">
      <StatusPicker
        {...chip(
          t(($) => $.detail.prop_status),
          'setIssueStatus',
        )}
        trigger={
          <>
            <WorkspaceStatusIcon status={issue.status} className="size-3.5 flex-none" />
            <span className={labelClass}>{statusLabel}</span>
          </>
        }
        status={issue.status}
        projectId={issue.project_id ?? null}
        onUpdate={onUpdate}
        {...(onMarkDuplicate && { onMarkDuplicate })}
        {...(isDuplicate !== undefined && { isDuplicate })}
      />
      <AssigneePicker
        {...chip(
          t(($) => $.detail.prop_assignee),
          'assignIssue',
        )}
        trigger={
          type && id ? (
            <>
              <ActorAvatar actorType={type} actorId={id} size="xs" showStatusDot profileLink={false} />
              <span className={labelClass}>{getActorName(type, id)}</span>
            </>
          ) : (
            <>
              <CircleUserRound className="flex-none" />
              <span className={cn(labelClass, 'text-muted-foreground')}>
                {t(($) => $.pickers.assignee.trigger_unassigned)}
              </span>
            </>
          )
        }
        assigneeType={type}
        assigneeId={id}
        onUpdate={onUpdate}
      />
      <QuickActionsMenu issueId={issue.id} side={side} {...(onQuickActionRun && { onRun: onQuickActionRun })} />
    </div>
  )
}
