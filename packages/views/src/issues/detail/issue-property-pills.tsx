import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { LabelPicker } from '../../labels/label-picker.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { IssueProjectPicker } from '../../projects/components/issue-project-picker.tsx'
import { AssigneePicker } from '../pickers/assignee-picker.tsx'
import { DueDatePicker, StartDatePicker } from '../pickers/issue-date-pickers.tsx'
import { PriorityPicker } from '../pickers/priority-picker.tsx'
import { StatusPicker } from '../pickers/status-picker.tsx'
import { useMarkDuplicate } from './use-mark-duplicate.ts'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

interface IssuePropertyPillsProps {
  issue: Issue
  onUpdate: UpdateIssueFields
}

/** The issue's properties in a row, for layouts without a sidebar. */
export function IssuePropertyPills({ issue, onUpdate }: IssuePropertyPillsProps) {
  const { t } = useT('issues')
  const canChange = !useIsGuest(useWorkspaceId())
  const markDuplicate = useMarkDuplicate(issue)
  const pill = (label: string, action: ShortcutActionId) => ({
    align: 'start' as const,
    triggerRender: <PillButton />,
    tooltip: (
      <>
        {label}
        <ActionShortcutKeycaps action={action} />
      </>
    ),
  })
  return (
    <fieldset disabled={!canChange} className="flex min-w-0 flex-wrap items-center gap-1.5">
      <StatusPicker
        {...pill(
          t(($) => $.detail.prop_status),
          'setIssueStatus',
        )}
        status={issue.status}
        projectId={issue.project_id ?? null}
        issue={issue}
        onUpdate={onUpdate}
        onMarkDuplicate={markDuplicate}
        isDuplicate={isDuplicateIssue(issue)}
      />
      <PriorityPicker
        {...pill(
          t(($) => $.detail.prop_priority),
          'setIssuePriority',
        )}
        priority={issue.priority}
        onUpdate={onUpdate}
      />
      <AssigneePicker
        {...pill(
          t(($) => $.detail.prop_assignee),
          'assignIssue',
        )}
        assigneeType={issue.assignee_type}
        assigneeId={issue.assignee_id}
        onUpdate={onUpdate}
      />
      <IssueProjectPicker
        {...pill(
          t(($) => $.detail.prop_project),
          'moveIssueToProject',
        )}
        issue={issue}
        projectId={issue.project_id ?? null}
        onUpdate={onUpdate}
      />
      {issue.start_date && (
        <StartDatePicker
          align="start"
          triggerRender={<PillButton />}
          tooltip={t(($) => $.detail.prop_start_date)}
          startDate={issue.start_date}
          onUpdate={onUpdate}
        />
      )}
      <DueDatePicker
        {...pill(
          t(($) => $.detail.prop_due_date),
          'setIssueDueDate',
        )}
        dueDate={issue.due_date ?? null}
        onUpdate={onUpdate}
      />
      <LabelPicker
        {...pill(
          t(($) => $.detail.prop_labels),
          'setIssueLabels',
        )}
        issueId={issue.id}
      />
    </fieldset>
  )
}
