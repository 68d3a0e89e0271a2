/*
 * Holds the icons and translation keys of the filter fields and of some of their values, for the
 * chips and the menu alike. The tables are typed by the lists in core, so a value that is added
 * there doesn't compile until it has an entry here. They hold keys instead of texts, because the
 * text depends on the current translation.
 */
import type {
  DUE_DATE_FILTERS,
  FilterDimension,
  ISSUE_RELATION_FILTERS,
} from '@quorvel/core/issues/filters/dimensions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bell, Bot, CircleGauge, Flag, GitFork, PenLine, UserRound, UserRoundPen, type LucideIcon } from 'lucide-react'
import { useMemo } from 'react'
import { issueFields } from '../fields/issue-fields.ts'

/**
 * Most icons come from `issueFields`, so a field looks the same here as there. The names differ in
 * places: `label` uses `labels`, and `dueDate` uses `due_date`.
 */
export const FILTER_FIELD_ICON: Record<FilterDimension, LucideIcon> = {
  status: issueFields.status.icon,
  priority: issueFields.priority.icon,
  assignee: issueFields.assignee.icon,
  creator: UserRoundPen,
  project: issueFields.project.icon,
  projectStatus: CircleGauge,
  label: issueFields.labels.icon,
  relation: GitFork,
  dueDate: issueFields.due_date.icon,
}

/** The translation keys of the dimensions' names, below `filters`. */
const FIELD_LABEL = {
  status: 'section_status',
  priority: 'section_priority',
  assignee: 'section_assignee',
  creator: 'section_creator',
  project: 'section_project',
  projectStatus: 'section_project_status',
  label: 'section_label',
  relation: 'section_relation',
  dueDate: 'section_due_date',
} as const satisfies Record<FilterDimension, string>

type Relation = (typeof ISSUE_RELATION_FILTERS)[number]
/**
 * `satisfies` checks that no relation is missing but keeps the exact strings as types. Annotated
 * as a `Record`, the values would be plain strings, which can't be checked as translation keys.
 */
export const RELATION_LABEL = {
  blocked: 'relation_blocked',
  subscribed: 'relation_subscribed',
  assigned: 'relation_assigned',
  created: 'relation_created',
  my_agents: 'relation_my_agents',
} as const satisfies Record<Relation, string>

export const RELATION_ICON: Record<Relation, LucideIcon> = {
  blocked: Flag,
  subscribed: Bell,
  assigned: UserRound,
  created: PenLine,
  my_agents: Bot,
}

export const DUE_DATE_LABEL_KEY = {
  none: 'due_date_none',
  overdue: 'due_date_overdue',
  today: 'due_date_today',
  this_week: 'due_date_this_week',
  next_7_days: 'due_date_next_7_days',
} as const satisfies Record<(typeof DUE_DATE_FILTERS)[number], string>

export function useFilterFieldLabels(): Record<FilterDimension, string> {
  const { t } = useT('issues')
  // Returns the same object until `t` changes.
  return useMemo(() => {
    const labels = Object.entries(FIELD_LABEL).map(([field, key]) => [field, t(($) => $.filters[key])])
    return Object.fromEntries(labels) as Record<FilterDimension, string>
  }, [t])
}
