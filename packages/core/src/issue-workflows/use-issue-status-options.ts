import { useMemo } from 'react'
import type { IssueWorkflow } from '../api/endpoints/workflows.ts'
import { useStatusOptions, type StatusOption } from '../issue-statuses/use-status-options.ts'
import { useIssueStatuses } from '../issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '../issue-statuses/use-status-label.ts'
import { CATEGORY_RANK } from '../issues/status-category.ts'
import { useProjectWithWorkflow, type ProjectWithWorkflow } from './workflow-list.ts'

export interface IssueStatusOptions extends Pick<ProjectWithWorkflow, 'project' | 'workflow'> {
  options: StatusOption[]
  /** The default workflow, if it applies to an issue without a project. */
  defaultScope: IssueWorkflow | null
}

/**
 * The statuses that an issue can have: those of its project's workflow, in the workflow's order. Pass null as
 * `projectId` for an issue without a project, and omit it for issues of several projects.
 */
export function useIssueStatusOptions(
  ws: string,
  projectId: string | null | undefined,
  currentStatus?: string | null,
): IssueStatusOptions {
  const all = useStatusOptions(ws)
  const { categoryOf, colorOf, iconOf } = useIssueStatuses(ws)
  const labelOf = useStatusLabel(ws)
  const { project, workflow, defaultWorkflow } = useProjectWithWorkflow(ws, projectId)
  const defaultScope = projectId === null ? defaultWorkflow : null

  const options = useMemo(() => {
    const listed = workflow ?? defaultScope
    if (!listed) return all
    // A workflow can still contain an archived status, which isn't in `all`.
    const optionOf = (key: string): StatusOption =>
      all.find((option) => option.key === key) ?? {
        key,
        category: categoryOf(key),
        label: labelOf(key),
        color: colorOf(key),
        icon: iconOf(key),
      }
    const steps = listed.steps.map(({ status_key }) => optionOf(status_key))
    if (!listed.is_default || !currentStatus || steps.some(({ key }) => key === currentStatus)) return steps

    const rankOf = (key: string) => CATEGORY_RANK[categoryOf(key)]
    const place = steps.findLastIndex(({ key }) => rankOf(key) <= rankOf(currentStatus)) + 1
    return steps.toSpliced(place, 0, optionOf(currentStatus))
  }, [all, workflow, defaultScope, currentStatus, categoryOf, labelOf, colorOf, iconOf])

  return { options, workflow, project, defaultScope }
}
