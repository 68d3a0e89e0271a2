import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ReactionBar } from '@quorvel/ui/components/emoji/reaction-bar.tsx'
import { Attachment } from '../../../editor/attachments/attachment.tsx'
import {
  orderStandaloneAttachments,
  selectStandaloneAttachments,
} from '../../../editor/attachments/standalone-attachments.ts'
import { ReadonlyContent } from '../../../rich-content/readonly-content.tsx'
import { useTimelineHost } from '../timeline-host.ts'

// placeholder: notes on marked passages, and what became of a comment that was handed to a running agent
export function CommentBody({ entry }: { entry: TimelineEntry }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { userId, actions } = useTimelineHost()
  const { id, reactions = [], attachments, content = '', actor_type, actor_id, actor_name } = entry
  const files = orderStandaloneAttachments(selectStandaloneAttachments(content, attachments))
  return (
    <div className="pl-9">
      <div
        role="group"
        aria-label={t(($) => $.reply.annotations.source_label, {
          name: actor_name ?? getActorName(actor_type, actor_id),
        })}
        data-comment-content={id}
        data-find-unit={id}
      >
        <ReadonlyContent content={content} attachments={attachments} />
      </div>
      {files.length > 0 && (
        <div className="mt-2 flex flex-wrap gap-2">
          {files.map((file) => (
            <Attachment key={file.id} attachment={{ kind: 'record', attachment: file }} layout="card" />
          ))}
        </div>
      )}
      {reactions.length > 0 && (
        <ReactionBar
          className="mt-2"
          reactions={reactions}
          currentUserId={userId}
          onToggle={(emoji) => actions.toggleReaction(id, emoji)}
          getActorName={getActorName}
          showPicker={false}
        />
      )}
    </div>
  )
}
