/*
 * Turns the handler of a column into display text: an agent, squad or member is looked up by name,
 * while the project lead and the creator get translated texts. Since the hook returns a function,
 * one call can label many columns of a project.
 */
import { useCallback } from 'react'
import { useActorName } from '../actors/use-actor-name.ts'
import type { IssueWorkflowStep } from '../api/endpoints/workflows.ts'
import { useT } from '../lib/use-t.ts'
import type { Project } from '../types/project.ts'

/** Returns the name of the person or agent to whom a column assigns issues. Null for a column without a handoff. */
export function useStepHandlerLabel(
  project: Pick<Project, 'lead_type' | 'lead_id'> | null | undefined,
): (step: Pick<IssueWorkflowStep, 'handler'> | null | undefined) => string | null {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // Only these two values are dependencies of the callback, so a refetched project with the same
  // lead keeps the function's identity.
  const { lead_type: leadType, lead_id: leadId } = project ?? {}
  return useCallback(
    (step) => {
      const { type, id } = step?.handler ?? { type: 'none' }
      switch (type) {
        case 'agent':
        case 'squad':
        case 'member':
          return id ? getActorName(type, id) : t(($) => $.workflows.handler[type])
        case 'project_lead':
          if (!leadType || !leadId) return t(($) => $.workflows.handler.project_lead)
          return t(($) => $.workflows.handler.project_lead_named, { name: getActorName(leadType, leadId) })
        case 'creator':
          return t(($) => $.workflows.handler.creator)
        default:
          return null
      }
    },
    [t, getActorName, leadType, leadId],
  )
}
