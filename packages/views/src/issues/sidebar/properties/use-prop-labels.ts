/*
 * Collects the translated names of the built-in properties under the keys that the rows use.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useIssueFieldLabel } from '../../fields/use-issue-field-label.ts'

/** Labels of the built-in properties. */
export function useBuiltInPropLabels() {
  // Needed for the workflow label only, as the others come from useIssueFieldLabel.
  const { t } = useT('issues')
  const label = useIssueFieldLabel()
  return {
    status: label('status'),
    assignee: label('assignee'),
    project: label('project'),
    workflow: t(($) => $.workflows.project.label),
    priority: label('priority'),
    stage: label('stage'),
    start_date: label('start_date'),
    due_date: label('due_date'),
    labels: label('labels'),
  }
}
