/*
 * Turns single facts about a runtime into small marks: where it runs, that it is private, whether
 * it is online and who owns it. The components hold no state and don't depend on each other, apart
 * from the badge shape that two of them share. The cloud badge decides from its prop whether to
 * appear, whereas the private badge is always drawn, so its caller must check the condition.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Lock } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorMark } from '../../../actors/actor-mark.tsx'

// Badges and dots that both runtime pickers show next to a runtime.

const SmallBadge = ({ children }: { children: ReactNode }) => (
  <Badge variant="secondary" className="h-[18px] flex-none gap-1 px-1.5 font-sans text-micro">
    {children}
  </Badge>
)

export function CloudBadge({ mode }: Readonly<{ mode: AgentRuntime['runtime_mode'] | undefined }>) {
  const { t } = useT('agents')
  // Any other mode, including undefined, yields `false`, which React renders as nothing.
  return mode === 'cloud' && <SmallBadge>{t(($) => $.create_dialog.runtime_cloud_badge)}</SmallBadge>
}

export function PrivateBadge() {
  const { t } = useT('agents')
  return (
    <SmallBadge>
      <Lock size={10} aria-hidden />
      {t(($) => $.create_dialog.runtime_private_badge)}
    </SmallBadge>
  )
}

/** A dot that is filled if the runtime is online, and only an outline otherwise. */
export function RuntimeDot({ status }: { status: AgentRuntime['status'] }) {
  const { t } = useT('agents')
  // Every status other than "online" counts as offline.
  const isOnline = status === 'online'
  return (
    <span
      role="img"
      aria-label={isOnline ? t(($) => $.pickers.runtime_online) : t(($) => $.pickers.runtime_offline)}
      className={cn(
        'inline-block size-1.5 flex-none rounded-full',
        isOnline ? 'bg-success' : 'border border-faint-foreground',
      )}
    />
  )
}

export const OwnerLine = ({ owner }: { owner: Pick<Member, 'user_id' | 'name'> }) => (
  <span className="flex min-w-0 items-center gap-1">
    <ActorMark actorType="member" actorId={owner.user_id} size="xs" />
    <span className="truncate">{owner.name}</span>
  </span>
)
