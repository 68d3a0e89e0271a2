/*
 * Shows an issue's fields as a wrapping row of pill buttons, each opening the picker for its
 * field. A local helper builds the props the pickers have in common, and changes go out through
 * the update callback of the caller, apart from marking a duplicate, which has its own hook.
 */
import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { IssueProjectPicker } from '../../projects/components/issue-project-picker.tsx'
import { issueFieldPickers } from '../fields/issue-field-pickers.tsx'
import type { IssueField } from '../fields/issue-fields.ts'
import { useIssueFieldLabel } from '../fields/use-issue-field-label.ts'
import { StatusPicker } from '../pickers/status-picker.tsx'
import { useMarkDuplicate } from './use-mark-duplicate.ts'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

interface IssuePropertyPillsProps {
  issue: Issue
  onUpdate: UpdateIssueFields
}

/** The issue's properties in a row, for layouts without a sidebar. */
export function IssuePropertyPills({ issue, onUpdate }: IssuePropertyPillsProps) {
  const labelOf = useIssueFieldLabel()
  // Guests see the same pills, but the disabled fieldset below turns off the native controls
  // inside it, so the pickers need no check of their own here.
  const canChange = !useIsGuest(useWorkspaceId())
  const markDuplicate = useMarkDuplicate(issue)
  // Builds the shared picker props for one field. With an action, as in pill('status',
  // 'setIssueStatus'), the tooltip is the label plus its keycaps; pill('start_date') has no action
  // and gets the plain label.
  const pill = (field: IssueField, action?: ShortcutActionId) => {
    const label = labelOf(field)
    return {
      onUpdate,
      align: 'start' as const,
      triggerRender: <PillButton />,
      tooltip: action ? (
        <>
          {label}
          <ActionShortcutKeycaps action={action} />
        </>
      ) : (
        label
      ),
    }
  }
  // An unset start date gets no pill, while the due date pill is there even without a value, so
  // that one can be set from this row.
  return (
    <fieldset disabled={!canChange} className="flex min-w-0 flex-wrap items-center gap-1.5">
      <StatusPicker
        {...pill('status', 'setIssueStatus')}
        status={issue.status}
        projectId={issue.project_id ?? null}
        onMarkDuplicate={markDuplicate}
        isDuplicate={isDuplicateIssue(issue)}
      />
      {issueFieldPickers.priority(issue, pill('priority', 'setIssuePriority'))}
      {issueFieldPickers.assignee(issue, pill('assignee', 'assignIssue'))}
      <IssueProjectPicker
        {...pill('project', 'moveIssueToProject')}
        issue={issue}
        projectId={issue.project_id ?? null}
      />
      {issue.start_date && issueFieldPickers.start_date(issue, pill('start_date'))}
      {issueFieldPickers.due_date(issue, pill('due_date', 'setIssueDueDate'))}
      {issueFieldPickers.labels(issue, pill('labels', 'setIssueLabels'))}
    </fieldset>
  )
}
