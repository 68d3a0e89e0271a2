/*
 * Draws the small picture in front of a tab's title. The outer component fixes the box and hands
 * the visual to an inner switch on its kind, which picks a route icon, an issue status, a project
 * icon or an avatar.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { ActorAvatar } from '@quorvel/views/actors/actor-avatar.tsx'
import { ROUTE_ICON_COMPONENTS } from '@quorvel/views/layout/route-icons.ts'
import { StatusIcon } from '@quorvel/views/issues/glyphs/status-icon.tsx'
import { ProjectIcon } from '@quorvel/views/projects/components/project-icon.tsx'
import type { TabVisual } from './use-tab-presentation.ts'

interface ResourceLeadingVisualProps {
  visual: TabVisual
  className?: string
}

/** The icon before a tab's title. It keeps its size while the data for it loads. */
export const ResourceLeadingVisual = ({ visual, className }: ResourceLeadingVisualProps) => (
  <span className={cn('grid size-4 flex-none place-items-center', className)}>
    <Visual visual={visual} />
  </span>
)

function Visual({ visual }: { visual: TabVisual }) {
  switch (visual.kind) {
    case 'icon': {
      const Icon = ROUTE_ICON_COMPONENTS[visual.icon]
      return <Icon size={14} />
    }
    case 'issue-status':
      if (visual.status === null) return <Skeleton className="size-3 rounded-full" />
      // The spread also passes the colour and icon of a custom status, if the visual has them.
      // `status` is repeated because the check above narrows only that property, not `visual` as a
      // whole.
      return <StatusIcon {...visual} status={visual.status} className="size-3.5" />
    case 'project-icon':
      return <ProjectIcon project={visual} size="sm" />
    default:
      return <ActorAvatar actorType={visual.actorType} actorId={visual.id} size="xs" profileLink={false} />
  }
}
