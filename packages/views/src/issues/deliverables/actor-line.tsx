import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { useExactTime } from './use-exact-time.ts'

/** Relative time of an upload, with the exact time in a tooltip. */
export function DeliveredAgo({ time }: { time: string | undefined }) {
  const timeAgo = useTimeAgo()
  const exactTime = useExactTime()
  if (!time) return null
  return (
    <time dateTime={time} title={exactTime(time)} className="flex-none text-caption font-normal text-muted-foreground">
      · {timeAgo(time)}
    </time>
  )
}

/** Avatar and name of the person or agent who uploaded a file. */
export function UploaderName({ upload }: { upload: FileAttachment }) {
  const { getActorName } = useActorName()
  const { uploader_type: type, uploader_id: id } = upload
  if (!type || !id) return '—'
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <ActorAvatar actorType={type as ActorType} actorId={id} size="xs" profileLink={false} />
      <span className="truncate">{getActorName(type, id)}</span>
    </span>
  )
}
