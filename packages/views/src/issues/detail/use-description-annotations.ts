import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { commentDraftKeys } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { MessageSquarePlus } from 'lucide-react'
import { useCallback, useMemo } from 'react'
import { useContextMenuScope } from '../../context-menu/context-menu-scopes.ts'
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
  const scope = useContextMenuScope(() => ({
    selectionActions: () => [
      {
        key: 'annotate',
        icon: MessageSquarePlus,
        label: t(($) => $.reply.annotations.add_comment),
        onSelect: annotations.addSelection,
      },
    ],
  }))
  const { cardRef } = annotations
  const ref = useCallback(
    (element: HTMLElement | null) => {
      cardRef(element)
      const leaveScope = scope(element)
      return () => {
        cardRef(null)
        leaveScope?.()
      }
    },
    [cardRef, scope],
  )
  return { ...annotations, ref }
}
