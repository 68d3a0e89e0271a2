import type { IssueSourceContext } from '@quorvel/core/types/source-context.ts'
import type { Comment } from '@quorvel/core/types/comment.ts'
import type { CapturedComment } from './source-context-content.tsx'

/** Compares a captured thread with its current comments. */
export function findSourceChanges(
  { comment_thread: captured }: Pick<IssueSourceContext, 'comment_thread'>,
  thread: readonly Comment[],
  nameOf: (comment: Comment) => string,
) {
  const present = new Map(thread.filter(({ deleted_at }) => !deleted_at).map((comment) => [comment.id, comment]))
  const known = new Set(captured.map(({ id }) => id))
  const kept = captured.filter(({ deleted }) => !deleted)
  return {
    removedCommentIds: new Set(kept.flatMap(({ id }) => (present.has(id) ? [] : id))),
    changedCommentIds: new Set(kept.flatMap(({ id, content }) => (present.get(id)?.content === content ? [] : id))),
    addedComments: [...present.values()]
      .filter(({ id }) => !known.has(id))
      .map((comment): CapturedComment => {
        const { id, content, created_at } = comment
        return { id, content, created_at, deleted: false, author: { name: nameOf(comment) } }
      }),
  }
}
