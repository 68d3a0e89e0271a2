import { useProjectWithWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { useStepHandlerLabel } from '@quorvel/core/issue-workflows/use-step-handler-label.ts'
import { useWorkflowPermissions } from '@quorvel/core/issue-workflows/workflow-permissions.ts'
import { stepHandlerActor } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { menuCaption, menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import { Settings, Workflow } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../actors/actor-avatar.tsx'
import { StatusName } from '../issues/glyphs/status-name.tsx'
import { PICKER_TRIGGER_CLASS } from '../pickers/property-picker.tsx'
import { useNavigationActions } from '../navigation/navigation-context.tsx'

interface IssueFlowCardProps {
  projectId: string
  currentStatus: string
}

/** Shows the workflow of an issue's project, with the issue's current column and who is assigned in each. */
export function IssueFlowCard({ projectId, currentStatus }: IssueFlowCardProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  const [open, setOpen] = useState(false)
  const { project, workflow } = useProjectWithWorkflow(ws, projectId)
  const handlerLabel = useStepHandlerLabel(project)
  const { canCreateWorkflow } = useWorkflowPermissions(project)
  if (!project || !workflow) return null
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className={PICKER_TRIGGER_CLASS}>
        <Workflow size={14} className="flex-none text-muted-foreground" />
        <span className="truncate">{workflow.name}</span>
      </PopoverTrigger>
      <PopoverContent align="start" className="w-72 gap-0 p-1">
        <p className={menuCaption}>
          {t(($) => $.workflows.detail.card_title, { workflow: workflow.name, project: project.title })}
        </p>
        <ol>
          {workflow.steps.map((step) => {
            const isCurrent = step.status_key === currentStatus
            const handler = stepHandlerActor(step, project)
            const label = handlerLabel(step)
            return (
              <li
                key={step.status_key}
                aria-current={isCurrent ? 'step' : undefined}
                className={cn(
                  'flex min-h-8 items-center gap-2 rounded-sm px-2 text-label font-normal',
                  isCurrent && 'bg-accent font-semibold',
                )}
              >
                <StatusName status={step.status_key} />
                {label && (
                  <span className="ml-auto flex min-w-0 items-center gap-1.5 pl-2 font-normal text-muted-foreground">
                    {handler && (
                      <ActorAvatar actorType={handler.type} actorId={handler.id} size="xs" profileLink={false} />
                    )}
                    <span className="truncate">{label}</span>
                  </span>
                )}
              </li>
            )
          })}
        </ol>
        {canCreateWorkflow && (
          <button
            type="button"
            className={`${menuRow} mt-1 w-full text-left hover:bg-accent`}
            onClick={() => {
              setOpen(false)
              push(`${paths.settings()}?tab=workflows`)
            }}
          >
            <Settings size={14} />
            {t(($) => $.workflows.project.manage)}
          </button>
        )}
      </PopoverContent>
    </Popover>
  )
}
