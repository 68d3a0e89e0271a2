import { useStepHandlerLabel } from '@quorvel/core/issue-workflows/use-step-handler-label.ts'
import { useProjectWithWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { stepHandlerActor, workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { UnfoldingHint } from './unfolding-hint.tsx'

interface WorkflowHandoffHintProps {
  projectId: string | null
  status: string
}

/** Tells to whom the project's workflow will assign the issue if no assignee is selected. */
export function WorkflowHandoffHint({ projectId, status }: WorkflowHandoffHintProps) {
  const { t } = useT('issues')
  const { project, workflow } = useProjectWithWorkflow(useWorkspaceId(), projectId)
  const step = workflowStep(workflow, status)
  const name = useStepHandlerLabel(project)(step)
  const actor = stepHandlerActor(step, project)

  // Keeps the text while the hint collapses.
  const [last, setLast] = useState({ name, actor })
  if (name !== null && (last.name !== name || last.actor?.id !== actor?.id)) setLast({ name, actor })
  const shown = name === null ? last : { name, actor }
  if (shown.name === null) return null
  return (
    <UnfoldingHint shown={name !== null}>
      {shown.actor && (
        <ActorAvatar actorType={shown.actor.type} actorId={shown.actor.id} size="xs" profileLink={false} />
      )}
      {t(($) => $.workflows.create_handoff_hint, { name: shown.name })}
    </UnfoldingHint>
  )
}
