import { useCallback } from 'react'
import { useActorName } from '../actors/use-actor-name.ts'
import type { IssueWorkflowStep } from '../api/endpoints/workflows.ts'
import type { ActorRef } from '../types/actor.ts'
import type { Project } from '../types/project.ts'
import { useStepHandlerLabel } from './use-step-handler-label.ts'
import { stepHandlerActor } from './workflow-step.ts'

export interface HandoffTarget {
  name: string
  /** Null if it depends on the issue. */
  actor: ActorRef | null
}

/**
 * Returns who is assigned to an issue that enters a column. Null if the issue keeps its assignee, for example because the
 * column's agent is archived.
 */
export function useHandoffTarget(
  project: Project | null,
): (step: Pick<IssueWorkflowStep, 'handler'> | null | undefined) => HandoffTarget | null {
  const labelOf = useStepHandlerLabel(project)
  const { takesWork } = useActorName()
  return useCallback(
    (step) => {
      const name = labelOf(step)
      const actor = stepHandlerActor(step, project)
      return name === null || (actor && takesWork(actor.type, actor.id) === false) ? null : { name, actor }
    },
    [labelOf, project, takesWork],
  )
}
