/*
 * Renders a one-line button that names the answered comment's author, previews its words and jumps
 * to it on click through the timeline host.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { CornerDownRight } from 'lucide-react'
import { descriptionPreview } from '../../chips/description-preview.ts'
import { useTimelineHost } from '../timeline-host.ts'

/** Links to the comment that a run answers, when other comments are in between. */
export function ReplyToQuote({ entry }: { entry: TimelineEntry }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { jumpTo } = useTimelineHost()
  // The name stored in the entry wins, and the directory is asked only when it is null or
  // undefined. The finished text is also the button's title, because the visible line may be
  // truncated.
  const text = t(($) => $.comment.replying_to, {
    name: entry.actor_name ?? getActorName(entry.actor_type, entry.actor_id),
    preview: descriptionPreview(entry.content ?? ''),
  })
  return (
    <button
      type="button"
      title={text}
      onClick={() => jumpTo(entry.id)}
      className="mt-1 ml-9 flex max-w-[calc(100%---spacing(9))] items-center gap-1.5 text-caption text-muted-foreground hover:text-foreground"
    >
      <CornerDownRight size={12} className="flex-none" />
      <span className="truncate">{text}</span>
    </button>
  )
}
