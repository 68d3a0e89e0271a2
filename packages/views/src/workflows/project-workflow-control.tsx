import { resolveProjectWorkflow, useIssueWorkflows } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { handoffStepCount } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Workflow } from 'lucide-react'
import { PICKER_TRIGGER_CLASS } from '../pickers/property-picker.tsx'

interface ProjectWorkflowOpenerProps {
  project: Pick<Project, 'workflow_id'>
  /** Opens the side panel with the project's workflow. The page renders that panel. */
  onOpen: () => void
}

/** Shows the workflow in a project's properties panel. */
export function ProjectWorkflowControl({ project, onOpen }: ProjectWorkflowOpenerProps) {
  const { t } = useT('issues')
  const { workflows } = useIssueWorkflows(useWorkspaceId())
  const workflow = resolveProjectWorkflow(workflows, project)
  const label = workflow?.name ?? t(($) => $.workflows.default_name)
  const count = workflow ? handoffStepCount(workflow) : 0
  const handoffs = count > 0 ? ` · ${t(($) => $.workflows.settings.handoffs, { count })}` : ''
  return (
    <DeferredTooltip
      content={label + handoffs}
      trigger={
        <button
          type="button"
          aria-haspopup="dialog"
          disabled={!workflow}
          onClick={onOpen}
          className={PICKER_TRIGGER_CLASS}
        >
          <Workflow size={14} className="flex-none text-muted-foreground" />
          <span className="truncate">{label}</span>
        </button>
      }
    />
  )
}

/** Menu item that opens the project's workflow. */
export function ProjectWorkflowMenuItem({ project, onOpen }: ProjectWorkflowOpenerProps) {
  const { t } = useT('issues')
  const { workflows } = useIssueWorkflows(useWorkspaceId())
  const workflow = resolveProjectWorkflow(workflows, project)
  if (!workflow) return null
  return (
    <>
      <DropdownMenuSeparator />
      <DropdownMenuItem onClick={onOpen}>
        <Workflow />
        {t(($) => $.workflows.project.label)}
        <span className="ml-auto max-w-32 truncate pl-4 text-muted-foreground">{workflow.name}</span>
      </DropdownMenuItem>
    </>
  )
}
