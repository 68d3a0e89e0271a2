/*
 * Lays out an issue's status, priority, assignee, due date, project and labels as pickers in one
 * wrapping row, followed by its property chips. Whether they can be used is decided once, in
 * `canChange`, which takes effect in two ways: through the disabled fieldset and through
 * `useIssueVerbs`. Pickers that take `onUpdate` send a patch, which goes to `change` together with
 * the issue. The label picker gets only the issue's id and no `onUpdate`.
 */
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { LabelPicker } from '../../../../labels/label-picker.tsx'
import { ActionShortcutKeycaps } from '../../../../layout/keycaps/action-shortcut-keycaps.tsx'
import { ProjectPicker } from '../../../../projects/components/project-picker.tsx'
import { PropertyChips } from '../../../components/bits/property-chips.tsx'
import { usePageActions } from '../../../components/bits/use-page-actions.ts'
import { AssigneePicker } from '../../../components/pickers/assignee-picker.tsx'
import { DueDatePicker } from '../../../components/pickers/issue-date-pickers.tsx'
import { PriorityPicker } from '../../../components/pickers/priority-picker.tsx'
import { StatusPicker } from '../../../components/pickers/status-picker.tsx'
import { useIssueVerbs } from './use-issue-verbs.ts'

/** How an issue stands, each value a picker. Who may not change it reads the same row. */
export function IssuePropertyRow({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const { change } = usePageActions(useIssueStatuses(ws))
  // Both conditions must hold: a guest can't change the issue here even if `change` exists, and
  // without `change` nobody else can either.
  const canChange = !useIsGuest(ws) && change !== null
  // Falls back to an empty list while the properties load, so the row doesn't wait for them.
  const { data: properties = [] } = useQuery(propertyListOptions(ws))
  const verb = useIssueVerbs(canChange)
  const onUpdate = (patch: IssueUpdate) => change?.(issue, patch)
  // Builds the props that the pickers share: the alignment, a tooltip with the label and the keys
  // of the action, and whatever `verb` returns for that action. That result is spread last, so it
  // wins where names coincide.
  const hint = (label: string, action: Parameters<typeof verb>[0]) => ({
    align: 'start' as const,
    tooltip: (
      <>
        {label}
        <ActionShortcutKeycaps action={action} />
      </>
    ),
    ...verb(action),
  })
  // A disabled fieldset also disables the native buttons and inputs inside it, so one attribute
  // covers the whole row while the values stay readable.
  return (
    <fieldset disabled={!canChange} className="flex min-w-0 flex-wrap items-center gap-x-4 gap-y-1">
      <StatusPicker
        status={issue.status}
        projectId={issue.project_id}
        issue={issue}
        onUpdate={onUpdate}
        {...hint(
          t(($) => $.detail.prop_status),
          'setIssueStatus',
        )}
      />
      <PriorityPicker
        priority={issue.priority}
        onUpdate={onUpdate}
        {...hint(
          t(($) => $.detail.prop_priority),
          'setIssuePriority',
        )}
      />
      <AssigneePicker
        assigneeType={issue.assignee_type}
        assigneeId={issue.assignee_id}
        onUpdate={onUpdate}
        {...hint(
          t(($) => $.detail.prop_assignee),
          'assignIssue',
        )}
      />
      <DueDatePicker
        dueDate={issue.due_date ?? null}
        onUpdate={onUpdate}
        {...hint(
          t(($) => $.detail.prop_due_date),
          'setIssueDueDate',
        )}
      />
      <ProjectPicker
        projectId={issue.project_id ?? null}
        onUpdate={onUpdate}
        {...hint(
          t(($) => $.detail.prop_project),
          'moveIssueToProject',
        )}
      />
      <LabelPicker
        issueId={issue.id}
        {...hint(
          t(($) => $.detail.prop_labels),
          'setIssueLabels',
        )}
      />
      <PropertyChips issue={issue} properties={properties} />
    </fieldset>
  )
}
