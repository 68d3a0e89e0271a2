import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { commentDraftKeys } from '@quorvel/core/drafts/comment-draft-store.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useMemo } from 'react'
import { useAnnotationMenuRef } from '../annotations/use-annotation-menu-ref.ts'
import { useCommentAnnotations } from '../annotations/use-comment-annotations.tsx'
import { useTimelineHost } from '../timeline-host.ts'

interface ThreadAnnotationsOptions {
  entry: TimelineEntry
  replies: readonly TimelineEntry[]
  enabled: boolean
  /** Called before a note opens, to unfold its passage. */
  onOpen: () => void
}

/** Annotations of a thread's comments, which are sent with the next reply. `threadRef` goes on the element around all comments. */
export function useThreadAnnotations({ entry, replies, enabled, onOpen }: ThreadAnnotationsOptions) {
  const { t } = useT('issues')
  const { issueId, userId } = useTimelineHost()
  const { getActorName } = useActorName()
  const sources = useMemo(
    () =>
      [entry, ...replies]
        .filter((comment) => !isDeletedComment(comment))
        .map(({ id, actor_name, actor_type, actor_id, revision }) => ({
          id,
          name: actor_name ?? getActorName(actor_type, actor_id),
          revision,
        })),
    [entry, replies, getActorName],
  )
  const annotations = useCommentAnnotations({
    issueId,
    draftKey: commentDraftKeys.reply(issueId, entry.id),
    sources,
    enabled,
    onOpen,
  })
  const threadRef = useAnnotationMenuRef(
    annotations,
    userId === undefined ? undefined : t(($) => $.reply.annotations.add),
  )
  return { annotations, threadRef }
}
