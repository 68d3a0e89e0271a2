import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkspacePaths } from '@quorvel/core/paths/workspace-paths.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { buttonVariants } from '@quorvel/ui/components/button.tsx'
import { dragHandle, noDrag } from '@quorvel/ui/drag/marks.ts'
import { ArrowUpRight, ChevronRight, GripVertical } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import type { SwimLane } from './lanes/swim-lane.ts'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'

interface LaneHeaderProps {
  lane: SwimLane
  total: number
  isCollapsed: boolean
  onToggleCollapse: () => void
  paths: WorkspacePaths
}

/** The header of a lane, which is also its drag handle. It stays visible when the cells are scrolled sideways. */
export function LaneHeader({ lane, total, isCollapsed, onToggleCollapse, paths }: LaneHeaderProps) {
  const { t } = useT('issues')
  const openParent = t(($) => $.swimlane.open_parent)
  // The title is empty for a project that the user can't access.
  const title = lane.title || t(($) => $.table.value_unavailable)
  return (
    <div {...dragHandle} className="group/lane select-none">
      <div className="sticky left-0 flex h-10 w-fit items-center pt-2 pb-0.5">
        <span className="w-3 flex-none cursor-grab text-faint-foreground">
          {!lane.isPinned && <GripVertical className="size-3 opacity-0 group-hover/lane:opacity-100" />}
        </span>
        <button
          type="button"
          aria-expanded={!isCollapsed}
          aria-label={t(($) => $.swimlane.toggle_collapse, { name: title })}
          onClick={onToggleCollapse}
          className="-ml-1 flex h-7 min-w-0 items-center gap-2 rounded-button-sm px-1 text-label outline-none hover:bg-accent focus-visible:outline-2 focus-visible:outline-ring"
        >
          <ChevronRight
            data-open={!isCollapsed || undefined}
            className="size-4 flex-none text-muted-foreground transition-transform duration-fast data-open:rotate-90"
          />
          <LaneSign lane={lane} />
          <span className="max-w-120 truncate">{title}</span>
          {lane.identifier && <Badge variant="secondary">{lane.identifier}</Badge>}
          <span className="font-normal text-muted-foreground tabular-nums">{total}</span>
        </button>
        {lane.parentIssue && (
          <DeferredTooltip
            content={openParent}
            trigger={
              <AppLink
                {...noDrag}
                href={paths.issueDetail(issueRouteRef(lane.parentIssue))}
                newTabTitle={lane.identifier}
                aria-label={openParent}
                className={buttonVariants({ variant: 'ghost', size: 'icon-xs' })}
              >
                <ArrowUpRight />
              </AppLink>
            }
          />
        )}
      </div>
    </div>
  )
}

function LaneSign({ lane: { parentIssue, project, actor } }: Pick<LaneHeaderProps, 'lane'>) {
  if (parentIssue) return <WorkspaceStatusIcon status={parentIssue.status} className="size-3.5" />
  if (project) return <ProjectIcon project={project} />
  return actor && <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />
}
