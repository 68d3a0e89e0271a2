import type { IssueWorkflow } from '@quorvel/core/api/endpoints/workflows.ts'
import { resolveProjectWorkflow, useIssueWorkflows } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { handoffStepCount } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { Workflow } from 'lucide-react'

const noProjects: Project[] = []

/** Returns the projects that use a workflow. For the default workflow, these are all projects without one of their own. */
export const workflowUsers = (
  { project_ids: ids, is_default: isDefault }: Pick<IssueWorkflow, 'project_ids' | 'is_default'>,
  projects: readonly Project[],
): Project[] => projects.filter(({ id, workflow_id: own }) => (isDefault ? !own : ids.includes(id)))

interface WorkflowChoiceItemsProps {
  project: Project
  onChoose: (workflow: IssueWorkflow) => void
}

/** Menu items for choosing the workflow of a project. */
export function WorkflowChoiceItems({ project, onChoose }: WorkflowChoiceItemsProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const { workflows } = useIssueWorkflows(ws)
  const { data } = useQuery(projectListOptions(ws))
  const current = resolveProjectWorkflow(workflows, project)
  return workflows.map((workflow) => {
    const handoffs = handoffStepCount(workflow)
    const names = workflowUsers(workflow, data?.projects ?? noProjects)
      .map(({ title }) => title)
      .join(t(($) => $.workflows.list_separator))
    return (
      <DropdownMenuItem
        key={workflow.id}
        current={workflow.id === current?.id}
        className="items-start py-1.5"
        onClick={() => onChoose(workflow)}
      >
        <Workflow className="mt-0.5" />
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="flex items-center gap-1.5">
            <span className="truncate">{workflow.name}</span>
            {workflow.is_default && <Badge variant="secondary">{t(($) => $.workflows.project.default_badge)}</Badge>}
          </span>
          <span className="text-caption text-muted-foreground">
            {t(($) => $.workflows.settings.statuses, { count: workflow.steps.length })}
            {handoffs > 0 && ` · ${t(($) => $.workflows.settings.handoffs, { count: handoffs })}`}
          </span>
          <span className="truncate text-caption text-muted-foreground">
            {names
              ? t(($) => $.workflows.project.used_by_short, { names })
              : t(($) => $.workflows.project.used_by_nobody)}
          </span>
        </span>
      </DropdownMenuItem>
    )
  })
}
