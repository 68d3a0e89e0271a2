import { useT } from '@quorvel/core/lib/use-t.ts'
import { AvatarGroup, AvatarGroupCount } from '@quorvel/ui/components/avatar-group.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import type { CSSProperties } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import type { DocCollaborator } from '../live/collaborators.ts'

const MOST_SHOWN = 5

interface LiveStatusProps {
  connected: boolean
  synced: boolean
  slow: boolean
  collaborators: readonly DocCollaborator[]
  titleFailed: boolean
  onRetryTitle: () => void
}

/** Shows who else has opened the document, and the state of the connection. */
export function LiveStatus({ collaborators, ...connection }: LiveStatusProps) {
  const { t } = useT('docs')
  const others = collaborators.slice(MOST_SHOWN)
  return (
    <div role="status" className="mr-1.5 flex items-center gap-3 text-caption text-muted-foreground">
      {collaborators.length > 0 && (
        <AvatarGroup role="group" aria-label={t(($) => $.editor.editing_now)}>
          {collaborators.slice(0, MOST_SHOWN).map(({ key, id, kind, name, color }) => (
            <TooltipHint key={key} label={name}>
              <span style={{ '--avatar-ring': color } as CSSProperties} className="flex">
                <ActorAvatar actorType={kind} actorId={id} name={name} size="sm" />
              </span>
            </TooltipHint>
          ))}
          {others.length > 0 && (
            <TooltipHint label={others.map(({ name }) => name).join(', ')}>
              <AvatarGroupCount className="size-5">+{others.length}</AvatarGroupCount>
            </TooltipHint>
          )}
        </AvatarGroup>
      )}
      <ConnectionState {...connection} />
    </div>
  )
}

function ConnectionState({
  connected,
  synced,
  slow,
  titleFailed,
  onRetryTitle,
}: Omit<LiveStatusProps, 'collaborators'>) {
  const { t } = useT('docs')
  if (titleFailed)
    return (
      <Button variant="outline" size="sm" onClick={onRetryTitle}>
        {t(($) => $.editor.title_save_failed)}
      </Button>
    )
  if (synced && connected)
    return (
      <span className="flex items-center gap-1.5">
        <span aria-hidden className="size-1.5 rounded-full bg-success" />
        {t(($) => $.editor.live)}
      </span>
    )
  if (synced) return t(($) => $.editor.reconnecting)
  return slow ? t(($) => $.editor.connecting) : null
}
