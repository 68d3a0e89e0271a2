import type { IssueWorkflow, IssueWorkflowStep } from '@quorvel/core/api/endpoints/workflows.ts'
import { statusColumnKeys } from '@quorvel/core/issue-statuses/status-columns.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStepHandlerLabel } from '@quorvel/core/issue-workflows/use-step-handler-label.ts'
import { stepHandlerActor } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { ArrowRight, ChevronRight, UserRound } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { StatusName } from '../../issues/glyphs/status-name.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { STATUS_LIBRARY_ID } from '../../statuses/issue-statuses-tab.tsx'
import { WorkflowUsage } from './workflow-usage.tsx'

interface WorkflowRowLayoutProps {
  /** The workflow's name as a link or button, whose click area covers the whole row. */
  name: ReactNode
  description: string
  usage: ReactNode
  steps: readonly IssueWorkflowStep[]
}

const rowLink = 'max-w-1/2 flex-none truncate text-label before:absolute before:inset-0'

const WorkflowRowLayout = ({ name, description, usage, steps }: WorkflowRowLayoutProps) => (
  <div className="relative flex items-center gap-3 px-4 py-3 hover:bg-surface-hover">
    <div className="flex min-w-0 flex-1 flex-col gap-2">
      <div className="flex min-w-0 items-baseline gap-3">
        {name}
        {description && <span className="min-w-0 truncate text-caption text-muted-foreground">{description}</span>}
        {usage}
      </div>
      <StepChain steps={steps} />
    </div>
    <ChevronRight size={16} aria-hidden className="flex-none text-faint-foreground" />
  </div>
)

interface WorkflowRowProps {
  workflow: IssueWorkflow
  projects: readonly Project[]
  href: string
}

export const WorkflowRow = ({
  workflow: { name, description, is_default, steps },
  projects,
  href,
}: WorkflowRowProps) => (
  <WorkflowRowLayout
    name={
      <AppLink href={href} className={rowLink}>
        {name}
      </AppLink>
    }
    description={description}
    usage={<WorkflowUsage name={name} projects={projects} isDefault={is_default} />}
    steps={steps}
  />
)

/** Row for the default workflow if the server doesn't store one. Its columns are then the workspace's statuses, which are listed below. */
export function DefaultWorkflowRow({ projects }: Pick<WorkflowRowProps, 'projects'>) {
  const { t } = useT('issues')
  const catalog = useIssueStatuses(useWorkspaceId())
  const name = t(($) => $.workflows.default_name)
  return (
    <WorkflowRowLayout
      name={
        <button
          type="button"
          className={rowLink}
          onClick={() =>
            document.getElementById(STATUS_LIBRARY_ID)?.scrollIntoView({ behavior: 'smooth', block: 'start' })
          }
        >
          {name}
        </button>
      }
      description={t(($) => $.workflows.default_summary)}
      usage={<WorkflowUsage name={name} projects={projects} isDefault />}
      steps={statusColumnKeys(catalog).map((status_key) => ({
        status_key,
        handler: { type: 'none' },
        instructions: '',
      }))}
    />
  )
}

/** Shows the columns that an issue passes through, without the optional ones beside that path. */
function StepChain({ steps }: { steps: readonly IssueWorkflowStep[] }) {
  const { categoryOf } = useIssueStatuses(useWorkspaceId())
  const onTheWay = steps.filter(({ status_key: key }) => key !== 'blocked' && categoryOf(key) !== 'closed')
  return (
    <div className="flex flex-wrap items-center gap-1">
      {onTheWay.map((step, at) => (
        <Fragment key={step.status_key}>
          {at > 0 && <ArrowRight size={12} aria-hidden className="flex-none text-faint-foreground" />}
          <span className="flex h-6 min-w-0 items-center gap-1.5 rounded-full border border-border bg-surface px-2 text-caption">
            <StatusName status={step.status_key} iconClassName="size-3" />
            <HandlerBadge step={step} />
          </span>
        </Fragment>
      ))}
    </div>
  )
}

function HandlerBadge({ step }: { step: IssueWorkflowStep }) {
  const label = useStepHandlerLabel(null)(step)
  if (!label) return null
  const actor = stepHandlerActor(step, null)
  return (
    <span className="flex min-w-0 items-center gap-1 border-l border-border pl-1.5 text-muted-foreground">
      {actor ? (
        <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />
      ) : (
        <span className="grid size-4 place-items-center rounded-full border border-dashed border-input">
          <UserRound size={10} aria-hidden />
        </span>
      )}
      <span className="max-w-32 truncate">{label}</span>
    </span>
  )
}
