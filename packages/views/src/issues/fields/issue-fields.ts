import type { CardProperty } from '@quorvel/core/issues/stores/view-state.ts'
import {
  Calendar,
  CalendarClock,
  CircleDashed,
  FolderKanban,
  GitPullRequest,
  ListTree,
  type LucideIcon,
  Milestone,
  SignalHigh,
  Tag,
  UserRound,
} from 'lucide-react'

/**
 * The name and icon of each built-in field of an issue. The names are keys in `detail` of the namespace "issues", most
 * of them in `issues/fields.json`. The pickers are in `issue-field-pickers.tsx`. Each view renders the values in its own
 * way: see `list/row-values.tsx`, `card/card-meta.tsx` and `table/cells/system-cells.tsx`.
 */
export const issueFields = {
  status: { label: 'prop_status', icon: CircleDashed },
  priority: { label: 'prop_priority', icon: SignalHigh },
  assignee: { label: 'prop_assignee', icon: UserRound },
  labels: { label: 'prop_labels', icon: Tag },
  project: { label: 'prop_project', icon: FolderKanban },
  stage: { label: 'prop_stage', icon: Milestone },
  start_date: { label: 'prop_start_date', icon: CalendarClock },
  due_date: { label: 'prop_due_date', icon: Calendar },
  child_progress: { label: 'sub_issues_label', icon: ListTree },
  pull_requests: { label: 'section_pull_requests', icon: GitPullRequest },
} as const satisfies Record<string, { label: string; icon: LucideIcon }>

export type IssueField = keyof typeof issueFields

/** The names of the fields that users can show or hide on cards and rows. */
export const displayedFieldLabels = {
  priority: issueFields.priority.label,
  description: 'description_label',
  assignee: issueFields.assignee.label,
  startDate: issueFields.start_date.label,
  dueDate: issueFields.due_date.label,
  project: issueFields.project.label,
  childProgress: issueFields.child_progress.label,
  labels: issueFields.labels.label,
  pullRequests: issueFields.pull_requests.label,
} as const satisfies Record<CardProperty, string>
