import { cn } from '@quorvel/core/lib/cn.ts'
import type { TabActorType } from '@quorvel/core/paths/tab-subject.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { ActorAvatar } from '@quorvel/ui/components/common/actor-avatar.tsx'
import { Skeleton } from '@quorvel/ui/components/ui/skeleton.tsx'
import { resolvePublicFileUrl } from '@quorvel/views/layout/public-file-url.ts'
import { ROUTE_ICON_COMPONENTS } from '@quorvel/views/layout/route-icons.ts'
import { StatusGlyph } from '@quorvel/views/layout/status-glyph.tsx'
import { FolderKanban } from 'lucide-react'
import { useCached } from './use-cached.ts'
import type { TabVisual } from './use-tab-presentation.ts'

interface ResourceLeadingVisualProps {
  visual: TabVisual
  className?: string
}

/** The sign before a tab's title. Its slot keeps its size while the real one loads. */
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
      return <StatusGlyph status={visual.status} category={visual.category} color={visual.color} />
    case 'project-icon':
      return visual.icon ? <span className="text-caption leading-none">{visual.icon}</span> : <FolderKanban size={14} />
    default:
      return <CachedActorAvatar type={visual.actorType} id={visual.id} />
  }
}

interface CachedActor {
  id: string
  user_id?: string
  name: string
  avatar_url?: string | null
}

// placeholder: the avatar that looks up its actor by itself
function CachedActorAvatar({ type, id }: { type: TabActorType; id: string }) {
  const wsId = useWorkspaceId()
  const keys = { agent: workspaceKeys.agents, squad: workspaceKeys.squads, member: workspaceKeys.members }
  const actors = useCached(keys[type](wsId)) as CachedActor[] | undefined
  const actor = actors?.find((entry) => (type === 'member' ? entry.user_id : entry.id) === id)
  const name = actor?.name ?? ''
  return (
    <ActorAvatar
      size="xs"
      name={name}
      initials={Array.from(name)[0]?.toUpperCase() ?? ''}
      avatarUrl={resolvePublicFileUrl(actor?.avatar_url)}
      isAgent={type === 'agent'}
      isSquad={type === 'squad'}
    />
  )
}
