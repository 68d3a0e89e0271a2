import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import type { IssueFieldPage } from '../shell/palette-types.ts'
import type { IssueTarget } from './issue-target.ts'

/** Commands that open a palette page for changing a field. The keyboard shortcuts for issues open the same pages. */
export const ISSUE_FIELD_COMMANDS = {
  'issue-status': { label: 'change_status', action: 'setIssueStatus' },
  'issue-assignee': { label: 'assign_to', action: 'assignIssue' },
  'issue-priority': { label: 'set_priority', action: 'setIssuePriority' },
  'issue-labels': { label: 'add_label', action: 'setIssueLabels' },
  'issue-due-date': { label: 'set_due_date', action: 'setIssueDueDate' },
  'issue-project': { label: 'move_to_project', action: 'moveIssueToProject' },
} as const satisfies Partial<Record<IssueFieldPage, { label: string; action: ShortcutActionId }>>

export type FieldCommand = keyof typeof ISSUE_FIELD_COMMANDS

/** Returns a function that names the target in the palette's breadcrumb: the issue's identifier, or the number of selected issues. */
export function useTargetName(): (target: IssueTarget) => string {
  const { t } = useT('search')
  return (target) =>
    target.kind === 'single'
      ? target.issue.identifier
      : t(($) => $.context.selected_issues, { count: target.issues.length })
}
