/*
 * Shows in a status column's heading who takes over the issues that arrive there, and opens a
 * popover to change it. WorkflowStepHandlerBadge takes the workflow and project from the board's
 * context and passes them on to ColumnHandoff. That looks up the step, its label and the user's
 * permissions, and from these renders nothing, an add button or the assignee. The popover combines
 * HandoffHeading with the form, and closes after saving.
 */
import type { IssueWorkflow } from '@quorvel/core/api/endpoints/workflows.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useStepHandlerLabel } from '@quorvel/core/issue-workflows/use-step-handler-label.ts'
import { useWorkflowSharing } from '@quorvel/core/issue-workflows/use-workflow-sharing.ts'
import { useWorkflowPermissions } from '@quorvel/core/issue-workflows/workflow-permissions.ts'
import { statusAcceptsHandoff, stepHandlerActor, workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverTitle,
  PopoverTrigger,
} from '@quorvel/ui/components/popover.tsx'
import { Plus } from 'lucide-react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { DeferredPopup } from '../../../popups/deferred-popup.tsx'
import { WorkflowHandoffForm } from '../../../workflows/workflow-handoff-form.tsx'
import { useBoardWorkflow } from './board-workflow.tsx'

/** Shown in the heading of a status's column. Renders nothing if the board has no workflow. */
export function WorkflowStepHandlerBadge({ status }: { status: string }) {
  const { scopeWorkflow: workflow, scopeProject: project } = useBoardWorkflow()
  // Both are needed. Checking here lets ColumnHandoff and its hooks work with values that are
  // never null.
  return workflow && project && <ColumnHandoff {...{ status, workflow, project }} />
}

interface ColumnHandoffProps {
  status: string
  workflow: IssueWorkflow
  project: Project
}

/** Shows who is assigned to issues in this column. Users with permission can change it. */
export function ColumnHandoff({ status, workflow, project }: ColumnHandoffProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { canEditWorkflow, canManageProject } = useWorkflowPermissions(project, workflow)
  const step = workflowStep(workflow, status)
  // The hook returns a function that takes the step. It has to be called before the early return
  // below, since React needs the same hooks on every render. The name is null if the step hands
  // the issue to nobody.
  const name = useStepHandlerLabel(project)(step)
  // A step without a handler is of use just to people who can add one. With the handler "none", an
  // editor sees "Add handoff" and others see nothing, while a named handler is shown to both.
  if (!step || !statusAcceptsHandoff(status) || (name === null && !canEditWorkflow)) return null

  const label = name === null ? t(($) => $.workflows.handoff.add) : t(($) => $.workflows.hands_off_to, { name })
  // Can be empty although there is a name: a step for the project lead in a project without one
  // still reads "The project lead". The button then shows that name without an avatar.
  const actor = stepHandlerActor(step, project)
  // Used both as the trigger of DeferredPopup and as that of the popover, so the two look the
  // same. The add button is hidden by opacity and stays reachable by keyboard. It appears on hover
  // through the data-qv attribute that BoardColumn sets, so the two must be changed together.
  const button = (
    <Button
      variant="ghost"
      size="xs"
      aria-label={label}
      className={cn(
        'max-w-28 min-w-8 flex-initial font-normal',
        name === null && [
          'opacity-0 focus-visible:opacity-100 data-popup-open:opacity-100',
          'in-[[data-qv=board-column]:hover]:opacity-100',
        ],
      )}
    >
      {name === null && <Plus />}
      {actor && <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />}
      <span className="truncate">{actor ? getActorName(actor.type, actor.id) : (name ?? label)}</span>
    </Button>
  )
  // People without permission can open the popover too, but the form gets canEdit as false.
  // Copying the workflow for this project depends on a separate permission.
  return (
    <DeferredPopup triggerRender={button} tooltip={label}>
      {(open, setOpen) => (
        <Popover open={open} onOpenChange={setOpen}>
          <PopoverTrigger render={button} />
          <PopoverContent align="end" className="w-96 overflow-y-auto">
            <HandoffHeading {...{ status, workflow, project }} />
            <WorkflowHandoffForm
              workflow={workflow}
              statusKey={status}
              canEdit={canEditWorkflow}
              canCopyForProject={canManageProject}
              project={project}
              onSaved={() => setOpen(false)}
            />
          </PopoverContent>
        </Popover>
      )}
    </DeferredPopup>
  )
}

/** Tells which workflow will be changed, and which other projects use it. */
function HandoffHeading({ status, workflow, project }: ColumnHandoffProps) {
  const { t } = useT('issues')
  const statusLabel = useStatusLabel(useWorkspaceId())
  // The other projects, without this one. Saving changes the workflow for them as well, so the
  // description names them if there are any.
  const { others, label: projects } = useWorkflowSharing(workflow, project.id)
  return (
    <div>
      <PopoverTitle>{t(($) => $.workflows.handoff.title, { status: statusLabel(status) })}</PopoverTitle>
      <PopoverDescription>
        {others.length > 0
          ? t(($) => $.workflows.handoff.scope_line_shared, { workflow: workflow.name, projects })
          : t(($) => $.workflows.handoff.scope_line, { workflow: workflow.name })}
      </PopoverDescription>
    </div>
  )
}
