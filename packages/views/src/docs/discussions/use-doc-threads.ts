import { docCommentsOptions } from '@quorvel/core/docs/doc-data.ts'
import { docThreadsOf, type DocThread } from '@quorvel/core/docs/doc-threads.ts'
import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { answeredThreads } from '../../issues/timeline/composer/answered-threads.ts'

const noThreads: readonly DocThread[] = []

/** The discussions with an unsent reply, by id. If one is deleted, the reply still needs its place. */
const answered = new Map<string, DocThread>()

/** Returns a document's discussions, and the deleted ones that the reader is answering. */
export function useDocThreads(docId: string): readonly DocThread[] {
  const { t } = useT('issues')
  const { data = noThreads } = useQuery({ ...docCommentsOptions(useWorkspaceId(), docId), select: docThreadsOf })
  const ids = useCommentDraftStore(useShallow(({ drafts }) => answeredThreads(drafts, commentDraftKeys.doc(docId))))
  return useMemo(() => {
    const threads = new Map(data.map((thread) => [thread.root.id, thread]))
    for (const id of ids) {
      const thread = threads.get(id) ?? answered.get(id)
      if (!thread) continue
      answered.set(id, thread)
      const content = t(($) => $.comment.deleted_placeholder)
      if (!threads.has(id)) threads.set(id, { root: { ...thread.root, content }, replies: [] })
    }
    return [...threads.values()]
  }, [data, ids, t])
}
