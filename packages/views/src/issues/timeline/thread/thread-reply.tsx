import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useMemo, type Ref } from 'react'
import { ReplyInput, type ReplyInputHandle } from '../composer/reply-input.tsx'
import type { CommentAnnotations } from '../annotations/use-comment-annotations.tsx'
import { useTimelineHost } from '../timeline-host.ts'

interface ThreadReplyProps {
  handleRef: Ref<ReplyInputHandle>
  userId: string
  entry: TimelineEntry
  replies: readonly TimelineEntry[]
  runs: readonly CommentRun[]
  /** Notes on passages of the thread. */
  annotations: Pick<CommentAnnotations, 'composer' | 'editAnnotation'>
}

/** The place to answer at the end of a thread. With notes, the reply answers the comment that was annotated first. */
export function ThreadReply({ handleRef, userId, entry, replies, runs, annotations }: ThreadReplyProps) {
  const { issueId, actions, showPosted } = useTimelineHost()
  const draftKey = commentDraftKeys.reply(issueId, entry.id)
  const parentId = useCommentDraftStore(({ drafts }) => drafts[draftKey]?.replyTarget?.commentId) ?? entry.id
  const parent = parentId === entry.id ? entry : replies.find(({ id }) => id === parentId)
  const targetMissing = parentId !== entry.id && (!parent || isDeletedComment(parent))
  const isOfThread = useMemo(() => {
    const ids = new Set(runs.map(({ task }) => task.id))
    return (task: AgentTask) => ids.has(task.id)
  }, [runs])
  return (
    <div className="mt-4">
      <ReplyInput
        handleRef={handleRef}
        issueId={issueId}
        draftKey={draftKey}
        parentId={parentId}
        targetMissing={targetMissing}
        avatarType="member"
        avatarId={userId}
        steerByDefault={isOfThread}
        annotationComposer={annotations.composer}
        onEditAnnotation={(id) => annotations.editAnnotation(id, true)}
        onAccepted={showPosted}
        onSubmit={(content, ...routing) => {
          // Saving the first note sets the target, which this render may not know yet.
          const target = useCommentDraftStore.getState().drafts[draftKey]?.replyTarget?.commentId ?? entry.id
          return actions.submitReply(target, content, ...routing)
        }}
      />
    </div>
  )
}
