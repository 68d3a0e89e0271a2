import { useHandoffTarget } from '@quorvel/core/issue-workflows/use-handoff-target.ts'
import { useProjectWithWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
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
  const target = useHandoffTarget(project)(workflowStep(workflow, status))

  // Keeps the text while the hint collapses.
  const [last, setLast] = useState(target)
  if (target && (last?.name !== target.name || last.actor?.id !== target.actor?.id)) setLast(target)
  const shown = target ?? last
  if (!shown) return null
  return (
    <UnfoldingHint shown={target !== null}>
      {shown.actor && (
        <ActorAvatar actorType={shown.actor.type} actorId={shown.actor.id} size="xs" profileLink={false} />
      )}
      {t(($) => $.workflows.create_handoff_hint, { name: shown.name })}
    </UnfoldingHint>
  )
}
