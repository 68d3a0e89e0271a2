import type { IssueWorkflow } from '@quorvel/core/api/endpoints/workflows.ts'
import { useStepHandlerLabel } from '@quorvel/core/issue-workflows/use-step-handler-label.ts'
import { workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'

export interface WorkflowHandoffFormProps {
  workflow: IssueWorkflow
  statusKey: string
  canEdit: boolean
  /** Whether the change can be kept to a copy of the workflow for this project. */
  canCopyForProject?: boolean
  project?: Project
  onSaved?: () => void
}

// placeholder: choosing who gets the issues of a column, with the brief and the next and back columns; until then it only tells
export function WorkflowHandoffForm({ workflow, statusKey, project }: WorkflowHandoffFormProps) {
  const { t } = useT('common')
  const step = workflowStep(workflow, statusKey)
  const name = useStepHandlerLabel(project)(step)
  return (
    <>
      {name !== null && <p>{name}</p>}
      {step?.instructions && <p className="whitespace-pre-wrap text-muted-foreground">{step.instructions}</p>}
      <p className="text-label font-normal text-muted-foreground">{t(($) => $.placeholder.description)}</p>
    </>
  )
}
