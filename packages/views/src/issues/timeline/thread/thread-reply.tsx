import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { ReplyInput } from '../composer/reply-input.tsx'
import { useTimelineHost } from '../timeline-host.ts'

interface ThreadReplyProps {
  rootId: string
  /** How often somebody has asked to write here. */
  requests: number
  onClose: () => void
}

/** The place to answer at the end of a thread. It is there once it is wanted, and as long as it holds a word. */
export function ThreadReply({ rootId, requests, onClose }: ThreadReplyProps) {
  const { issueId, actions } = useTimelineHost()
  const draftKey = commentDraftKeys.reply(issueId, rootId)
  const hasDraft = useCommentDraftStore(({ drafts }) => draftKey in drafts)
  if (requests === 0 && !hasDraft) return null
  return (
    <div className="mt-4">
      <ReplyInput
        issueId={issueId}
        draftKey={draftKey}
        parentId={rootId}
        focusRequest={requests}
        onSubmit={(content, attachmentIds) => actions.submitReply(rootId, content, attachmentIds)}
        onAccepted={onClose}
        onEscape={onClose}
      />
    </div>
  )
}
