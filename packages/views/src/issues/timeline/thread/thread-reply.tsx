import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { commentToAnswer } from '@quorvel/core/issues/timeline/slash-targets.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useImperativeHandle, useMemo, useRef, useState, type FocusEvent, type Ref } from 'react'
import { flushSync } from 'react-dom'
import { ReplyInput, type ReplyInputHandle } from '../composer/reply-input.tsx'
import type { EditAnnotation } from '../annotations/reply-annotations.tsx'
import type { CommentAnnotations } from '../annotations/use-comment-annotations.tsx'
import { COMMENT_CONTENT } from '../annotations/visible-text.ts'
import { useTimelineHost } from '../timeline-host.ts'
import { RestingReply } from './resting-reply.tsx'

interface ThreadReplyProps {
  handleRef: Ref<ReplyInputHandle>
  userId: string
  entry: TimelineEntry
  replies: readonly TimelineEntry[]
  runs: readonly CommentRun[]
  /** Notes on passages of the thread. */
  annotations: Pick<CommentAnnotations, 'composer' | 'editAnnotation'>
}

interface ThreadReplyBoxProps extends ThreadReplyProps {
  /** Unfolds the thread. */
  onFocus: () => void
}

/** The reply box of a thread. The composer mounts when the reader hovers or focuses the box, or when there is a draft. */
export function ThreadReply({ handleRef, onFocus, ...props }: ThreadReplyBoxProps) {
  const { userId, entry, annotations } = props
  const { issueId, scroller } = useTimelineHost()
  const draftKey = commentDraftKeys.reply(issueId, entry.id)
  const isInUse =
    useCommentDraftStore(({ drafts }) => drafts[draftKey] !== undefined) || annotations.composer !== undefined
  const [isAwake, setAwake] = useState(isInUse)
  if (isInUse && !isAwake) setAwake(true)

  const place = useRef<HTMLDivElement>(null)
  const input = useRef<ReplyInputHandle>(null)
  // Synchronous, because a click can follow the first pointer move at once. If the field were replaced during the click, the page would get the
  // focus, and the keys typed next would act as shortcuts.
  const wake = () => flushSync(() => setAwake(true))
  const openThread = ({ currentTarget, relatedTarget }: FocusEvent) => {
    // The focus only moves within the box, for example from the plain field to the editor.
    if (currentTarget.contains(relatedTarget)) return
    const topOf = () => place.current!.getBoundingClientRect().top
    const before = topOf()
    flushSync(onFocus)
    // The replies that unfold above must not move the box away from the pointer.
    const shift = topOf() - before
    if (shift !== 0) scroller?.scrollBy({ top: shift, behavior: 'instant' })
  }
  const focus = () => {
    wake()
    input.current?.focus()
  }
  useImperativeHandle(handleRef, () => ({ focus }))
  return (
    <div ref={place} onFocus={openThread} className="mt-4">
      {isAwake ? (
        <ThreadReplyInput {...props} handleRef={input} draftKey={draftKey} />
      ) : (
        // Deferred until the click has ended: if the focused field is removed during it, the browser moves the focus elsewhere.
        <RestingReply userId={userId} onWake={wake} onFocus={() => setTimeout(focus)} />
      )}
    </div>
  )
}

/** Opens saved annotations of a thread. Scrolls to the comment first if it isn't rendered, because the passage is looked up in the page. */
function useEditAnnotation({ entry, replies, annotations }: ThreadReplyProps, draftKey: string): EditAnnotation {
  const { scroller, reveal } = useTimelineHost()
  const latest = useLatest({ annotations })
  return async (id) => {
    const sourceId = useCommentDraftStore
      .getState()
      .drafts[draftKey]?.annotations?.find((annotation) => annotation.id === id)?.sourceCommentId
    const source = [entry, ...replies].find((comment) => comment.id === sourceId)
    const isRendered = scroller?.querySelector(`[${COMMENT_CONTENT}="${CSS.escape(sourceId ?? '')}"]`)
    if (source && !isDeletedComment(source) && !isRendered) await reveal(source.id)
    return latest.current.annotations.editAnnotation(id, true)
  }
}

/** A reply with annotations answers the comment that was annotated first. */
function ThreadReplyInput({ draftKey, ...props }: ThreadReplyProps & { draftKey: string }) {
  const { handleRef, userId, entry, replies, runs, annotations } = props
  const { issueId, actions, showPosted } = useTimelineHost()
  const editAnnotation = useEditAnnotation(props, draftKey)
  const { id: threadId } = useMemo(
    () =>
      commentToAnswer(
        entry,
        replies,
        runs.map(({ task }) => task),
      ),
    [entry, replies, runs],
  )
  const parentId = useCommentDraftStore(({ drafts }) => drafts[draftKey]?.replyTarget?.commentId) ?? threadId
  const parent = parentId === entry.id ? entry : replies.find(({ id }) => id === parentId)
  const targetMissing = parentId !== entry.id && (!parent || isDeletedComment(parent))
  const isOfThread = useMemo(() => {
    const ids = new Set(runs.map(({ task }) => task.id))
    return (task: AgentTask) => ids.has(task.id)
  }, [runs])
  return (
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
      onEditAnnotation={editAnnotation}
      onAccepted={showPosted}
      onSubmit={(content, ...routing) => {
        // Saving the first annotation sets the target, possibly after this render.
        const target = useCommentDraftStore.getState().drafts[draftKey]?.replyTarget?.commentId ?? threadId
        return actions.submitReply(target, content, ...routing)
      }}
    />
  )
}
