/*
 * Maps the names of issue fields to functions that build the matching picker. A caller looks up a
 * function by field name and calls it with the issue and a `place`; the function spreads `place`
 * into the picker and adds the current value from the issue.
 */
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ReactElement } from 'react'
import { LabelPicker } from '../../labels/label-picker.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { ProjectPicker } from '../../projects/components/project-picker.tsx'
import { AssigneePicker } from '../pickers/assignee-picker.tsx'
import { DueDatePicker, StartDatePicker } from '../pickers/issue-date-pickers.tsx'
import { PriorityPicker } from '../pickers/priority-picker.tsx'
import { StatusPicker } from '../pickers/status-picker.tsx'
import type { IssueField } from './issue-fields.ts'

/**
 * `side` is left out, so callers of this map can't set it.
 */
interface Place extends Omit<PickerProps<IssueUpdate>, 'side'> {
  defaultOpen?: boolean
}
type RenderPicker = (issue: Issue, place: Place) => ReactElement

/** The pickers that change a field of one issue. `place` holds the button and the function that saves the change. */
export const issueFieldPickers = {
  // A missing project becomes null, so the picker gets one form of "none".
  status: (issue, place) => <StatusPicker {...place} status={issue.status} projectId={issue.project_id ?? null} />,
  priority: (issue, place) => <PriorityPicker {...place} priority={issue.priority} />,
  assignee: (issue, place) => (
    <AssigneePicker {...place} assigneeType={issue.assignee_type} assigneeId={issue.assignee_id} />
  ),
  // The labels are saved by their picker.
  labels: (issue, { onUpdate: _, ...place }) => <LabelPicker {...place} issueId={issue.id} />,
  project: (issue, place) => <ProjectPicker {...place} projectId={issue.project_id ?? null} />,
  start_date: (issue, place) => <StartDatePicker {...place} startDate={issue.start_date ?? null} />,
  due_date: (issue, place) => <DueDatePicker {...place} dueDate={issue.due_date ?? null} />,
} as const satisfies Partial<Record<IssueField, RenderPicker>>

/**
 * `satisfies` keeps the exact keys of the map, so `stage`, `child_progress` and `pull_requests`
 * are not in this type.
 */
export type EditableIssueField = keyof typeof issueFieldPickers
