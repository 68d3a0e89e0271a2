import type { IssueWorkflow } from '@quorvel/core/api/endpoints/workflows.ts'
import { useHandoffTarget } from '@quorvel/core/issue-workflows/use-handoff-target.ts'
import { useWorkflowsOfIssues } from '@quorvel/core/issue-workflows/use-workflows-of-issues.ts'
import { workflowAllowsStatus, workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { createContext, use, useMemo, type ReactNode } from 'react'

export interface DropHint {
  /** The name of the new assignee. */
  name: string
  actor: ActorRef | null
  /** Whether the assignee is an agent that will start at once. */
  run: boolean
}

export interface BoardWorkflow {
  /** The workflow of the board's own project. Null if there is none, or if it uses the default workflow. */
  scopeWorkflow: IssueWorkflow | null
  scopeProject: Project | null
  /** Returns why the dragged card can't get this status, or null if it can. */
  dropBlockedReason: (status: string) => string | null
  /** Returns who would be assigned to the dragged card in this status. */
  dropHint: (status: string) => DropHint | null
}

const nothing = () => null
const BoardWorkflowContext = createContext<BoardWorkflow>({
  scopeWorkflow: null,
  scopeProject: null,
  dropBlockedReason: nothing,
  dropHint: nothing,
})

export const useBoardWorkflow = (): BoardWorkflow => use(BoardWorkflowContext)

interface BoardWorkflowProviderProps {
  /** Set on a project's own board. */
  projectId?: string
  dragged: Issue | null
  children: ReactNode
}

/** Provides the columns with the workflows' assignments, and with what each column would do to the dragged card. */
export function BoardWorkflowProvider({ projectId, dragged, children }: BoardWorkflowProviderProps) {
  const { t } = useT('issues')
  const { projectOf, projectWorkflowOf, statusWorkflowOf } = useWorkflowsOfIssues()
  const scopeProject = projectOf(projectId)
  const scopeWorkflow = projectId ? projectWorkflowOf({ project_id: projectId }) : null

  const draggedStatus = dragged?.status
  const draggedProject = projectOf(dragged?.project_id)
  const statusWorkflow = dragged && statusWorkflowOf(dragged)
  const projectWorkflow = dragged && projectWorkflowOf(dragged)
  const targetOf = useHandoffTarget(draggedProject)

  // Returns stable values while no workflow affects the dragged card, so that the columns don't re-render.
  const dropBlockedReason = useMemo(() => {
    if (!statusWorkflow) return nothing
    return (status: string) =>
      status === draggedStatus || workflowAllowsStatus(statusWorkflow, status)
        ? null
        : t(($) => $.workflows.not_in_workflow, { name: statusWorkflow.name })
  }, [statusWorkflow, draggedStatus, t])
  const dropHint = useMemo(() => {
    if (!projectWorkflow) return nothing
    return (status: string) => {
      const step = status === draggedStatus ? undefined : workflowStep(projectWorkflow, status)
      const target = targetOf(step)
      if (!step || !target) return null
      const { actor } = target
      return { ...target, run: actor ? actor.type !== 'member' : step.handler.type === 'creator' }
    }
  }, [projectWorkflow, draggedStatus, targetOf])

  const workflow = useMemo(
    () => ({ scopeWorkflow, scopeProject, dropBlockedReason, dropHint }),
    [scopeWorkflow, scopeProject, dropBlockedReason, dropHint],
  )
  return <BoardWorkflowContext value={workflow}>{children}</BoardWorkflowContext>
}
