import { useT } from '@quorvel/core/lib/use-t.ts'

/** Labels of the built-in properties. */
export function useBuiltInPropLabels() {
  const { t } = useT('issues')
  return {
    status: t(($) => $.detail.prop_status),
    assignee: t(($) => $.detail.prop_assignee),
    project: t(($) => $.detail.prop_project),
    workflow: t(($) => $.workflows.project.label),
    priority: t(($) => $.detail.prop_priority),
    stage: t(($) => $.detail.prop_stage),
    start_date: t(($) => $.detail.prop_start_date),
    due_date: t(($) => $.detail.prop_due_date),
    labels: t(($) => $.detail.prop_labels),
  }
}
