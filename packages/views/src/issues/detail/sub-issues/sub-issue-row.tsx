import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { issueBehavesAsAny } from '@quorvel/core/issues/status-category.ts'
import type { SubIssueRowProperties } from '@quorvel/core/issues/stores/sub-issue-display-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { isPastDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { CircleDashed } from 'lucide-react'
import { memo } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { useOpenIssueContextMenu } from '../../../context-menu/issue-context-menu.ts'
import { SelectionCheckbox } from '../../../layout/collection-list/selection-checkbox.tsx'
import { AppLink } from '../../../navigation/app-link.tsx'
import type { IssueActivity } from '../../../runs/issue-activity.ts'
import type { WakeupText } from '../../../issue-wakeups/wakeup-text.ts'
import { IssueAgentActivityIndicator } from '../../../runs/issue-agent-activity-indicator.tsx'
import { dayText } from '../../chips/issue-day.tsx'
import { LabelChips } from '../../chips/label-chips.tsx'
import { PropertyChips } from '../../chips/property-chips.tsx'
import { SubIssueProgress } from '../../chips/sub-issue-progress.tsx'
import { issueFieldPickers } from '../../fields/issue-field-pickers.tsx'
import { FieldIcon } from '../../fields/field-icon.tsx'
import { PriorityIcon } from '../../glyphs/priority-icon.tsx'
import { WorkspaceStatusIcon } from '../../glyphs/workspace-status-icon.tsx'
import { useFocusedIssue } from '../../../search/use-focused-issue.tsx'
import { useIsIssueSelected, useIssueSurfaceSelectionApi } from '../../surface/context/selection.tsx'
import { useUpdateIssueFields } from '../use-update-issue-fields.ts'

const MAX_LABELS = 2
const MAX_PROPERTIES = 3

interface SubIssueRowProps {
  child: Issue
  childProgress: ChildProgress | undefined
  rowProps: SubIssueRowProperties
  customProperties: readonly Property[]
  activity: IssueActivity | undefined
  wakeupText: WakeupText
}

export const SubIssueRow = memo(function SubIssueRow({
  child,
  childProgress,
  rowProps,
  customProperties,
  activity,
  wakeupText,
}: SubIssueRowProps) {
  const { t } = useT('issues')
  const locale = useLocale()
  const paths = useWorkspacePaths()
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  const statusLabelOf = useStatusLabel(ws)
  const openMenu = useOpenIssueContextMenu()
  const isSelected = useIsIssueSelected(child.id)
  const selection = useIssueSurfaceSelectionApi()
  const onUpdate = useUpdateIssueFields(child)
  const { focusProps, context } = useFocusedIssue(child)

  const isOver = issueBehavesAsAny(child, ['done', 'closed'])
  const { labels = [], due_date: due, assignee_type: type, assignee_id: assigneeId } = child
  return (
    <div
      data-selected={isSelected || undefined}
      {...focusProps}
      onContextMenu={(event) => openMenu?.(child, event)}
      className="group/row flex h-9 items-center gap-2 pr-2 pl-3 select-none hover:bg-surface-hover data-popup-open:bg-surface-hover data-selected:bg-surface-selected"
    >
      {context}
      <span className="grid size-4 flex-none place-items-center [&>*]:[grid-area:1/1]">
        {rowProps.priority && (
          <PriorityIcon
            priority={child.priority}
            className={cn('group-focus-within/row:opacity-0 group-hover/row:opacity-0', isSelected && 'opacity-0')}
          />
        )}
        <SelectionCheckbox
          isReachable
          label={t(($) => $.detail.select_sub_issue_aria, { identifier: child.identifier })}
          checked={isSelected}
          onToggle={() => selection.getState().toggle(child.id)}
          className={cn(
            'opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100',
            isSelected && 'opacity-100',
          )}
        />
      </span>
      <fieldset disabled={isGuest} className="contents">
        {issueFieldPickers.status(child, {
          onUpdate,
          align: 'start',
          triggerRender: (
            <button type="button" className={control} aria-label={statusLabelOf(child.status)}>
              <WorkspaceStatusIcon status={child.status} className="size-3.5" />
            </button>
          ),
        })}
        <AppLink
          href={paths.issueDetail(issueRouteRef(child))}
          newTabTitle={child.identifier}
          className="flex h-full min-w-0 flex-1 items-center gap-2 text-body"
        >
          <span translate="no" className="flex-none font-mono text-caption text-faint-foreground">
            {child.identifier}
          </span>
          <IssueAgentActivityIndicator activity={activity} page={{ t, wakeupText }} compact />
          <span dir="auto" className={cn('truncate text-left', isOver && 'text-muted-foreground')}>
            {child.title}
          </span>
          <span className="flex flex-none items-center gap-1 @max-lg:hidden">
            {rowProps.labels && <LabelChips labels={labels} max={MAX_LABELS} />}
            <PropertyChips issue={child} properties={customProperties} max={MAX_PROPERTIES} />
          </span>
          {rowProps.childProgress && childProgress && childProgress.total > 0 && (
            <SubIssueProgress {...childProgress} />
          )}
        </AppLink>
        {rowProps.dueDate &&
          due &&
          issueFieldPickers.due_date(child, {
            onUpdate,
            align: 'end',
            triggerRender: (
              <button
                type="button"
                className={cn(
                  control,
                  'gap-1 text-caption text-muted-foreground tabular-nums @max-xs:hidden',
                  isPastDateOnly(due) && !isOver && 'text-destructive',
                )}
              >
                <FieldIcon field="due_date" size={14} aria-hidden />
                {dayText(due, locale)}
              </button>
            ),
          })}
        {rowProps.assignee &&
          issueFieldPickers.assignee(child, {
            onUpdate,
            align: 'end',
            triggerRender: (
              <button
                type="button"
                className={control}
                aria-label={assigneeId ? undefined : t(($) => $.detail.prop_assignee)}
              >
                {type && assigneeId ? (
                  <ActorAvatar actorType={type} actorId={assigneeId} size="sm" profileLink={false} />
                ) : (
                  <CircleDashed size={20} aria-hidden className="text-faint-foreground" />
                )}
              </button>
            ),
          })}
      </fieldset>
    </div>
  )
})

const control = cn(
  'focus-inset -m-1 flex flex-none items-center rounded-sm p-1',
  'enabled:hover:bg-accent data-popup-open:bg-accent',
)
