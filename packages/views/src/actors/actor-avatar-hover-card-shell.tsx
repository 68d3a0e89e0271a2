import { DeferredHoverCard } from '@quorvel/ui/components/deferred-hover-card.tsx'
import type { ReactNode } from 'react'

/** Wraps an avatar and shows `content` in a card when the avatar is hovered. */
export const ActorAvatarHoverCardShell = ({ content, children }: { content: ReactNode; children: ReactNode }) => (
  <DeferredHoverCard
    content={content}
    openDelay={600}
    closeDelay={300}
    className="inline-flex flex-none rounded-full align-middle"
    contentClassName="w-72"
  >
    {children}
  </DeferredHoverCard>
)
