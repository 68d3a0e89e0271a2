/*
 * Resolves the handler of a workflow step to a name, and to an actor if there is one, and shows it
 * as an arrow with an avatar or the bare name. Renders nothing if the step has no target.
 */
import type { IssueWorkflowStep } from '@quorvel/core/api/endpoints/workflows.ts'
import { useHandoffTarget } from '@quorvel/core/issue-workflows/use-handoff-target.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { CornerDownRight } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'

export interface StepHandoffHintProps {
  step: IssueWorkflowStep | null | undefined
  project: Project | null
}

/** Shows to whom the workflow assigns an issue with this status. Rendered at the end of the status's row. */
export function StepHandoffHint({ step, project }: StepHandoffHintProps) {
  const { t } = useT('issues')
  // The hook returns a function, which is then applied to the step. The hook must stay above the
  // early return, as React needs the same hooks on every render.
  const target = useHandoffTarget(project)(step)
  if (!target) return null
  const { name, actor } = target
  const sentence = t(($) => $.workflows.hands_off_to, { name })
  // The arrow and avatar are hidden from screen readers, which get the whole sentence from the
  // last span instead.
  return (
    <span title={sentence} className="ml-auto flex flex-none items-center gap-1 pl-2 text-muted-foreground">
      <CornerDownRight size={12} aria-hidden />
      <span aria-hidden className="inline-flex">
        {actor ? (
          <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />
        ) : (
          <span className="max-w-20 truncate text-caption">{name}</span>
        )}
      </span>
      <span className="sr-only">{sentence}</span>
    </span>
  )
}
