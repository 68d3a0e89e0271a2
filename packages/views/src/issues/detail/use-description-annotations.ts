import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { commentDraftKeys } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useMemo } from 'react'
import { useAnnotationMenuRef } from '../timeline/annotations/use-annotation-menu-ref.ts'
import { useCommentAnnotations } from '../timeline/annotations/use-comment-annotations.tsx'

/**
 * Annotations on the description, which are sent with the next comment. They start from the context menu, because selecting text in the
 * description is part of editing it. `ref` goes on the element around the description.
 */
export function useDescriptionAnnotations({ id, creator_type: type, creator_id: creatorId }: Issue) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const enabled = useAuthStore(({ user }) => user !== null)
  const name = type && creatorId ? getActorName(type, creatorId) : ''
  const sources = useMemo(() => [{ id, name }], [id, name])
  const annotations = useCommentAnnotations({
    issueId: id,
    draftKey: commentDraftKeys.new(id),
    sources,
    enabled,
    editable: true,
  })
  const ref = useAnnotationMenuRef(
    annotations,
    t(($) => $.reply.annotations.add_comment),
  )
  return { ...annotations, ref }
}
