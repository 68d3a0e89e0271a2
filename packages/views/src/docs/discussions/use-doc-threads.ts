import type { DocComment } from '@quorvel/core/api/endpoints/docs.ts'
import { docCommentsOptions } from '@quorvel/core/docs/doc-data.ts'
import { docThreadsOf, type DocThread } from '@quorvel/core/docs/doc-threads.ts'
import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { answeredThreads, createAnsweredCommentKeeper } from '../../editor/composer/answered-threads.ts'

const noComments: readonly DocComment[] = []
const keepAnswered = createAnsweredCommentKeeper<DocComment>()

/** Returns a document's discussions. A deleted one stays in the list while the reader has an unsent reply to it. */
export function useDocThreads(docId: string): readonly DocThread[] {
  const { t } = useT('issues')
  const { data = noComments } = useQuery(docCommentsOptions(useWorkspaceId(), docId))
  const answeredIds = useCommentDraftStore(
    useShallow(({ drafts }) => answeredThreads(drafts, commentDraftKeys.doc(docId))),
  )
  return useMemo(() => {
    const comments = new Map(data.map((comment) => [comment.id, comment]))
    const content = t(($) => $.comment.deleted_placeholder)
    keepAnswered(comments, answeredIds, (comment) => ({ ...comment, content }))
    return docThreadsOf([...comments.values()])
  }, [data, answeredIds, t])
}
