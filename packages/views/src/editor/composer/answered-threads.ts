import type { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'

type Drafts = ReturnType<typeof useCommentDraftStore.getState>['drafts']

/** Returns the ids of the threads with an unsent reply. The keys of these drafts consist of `start` and the thread's id. */
export const answeredThreads = (drafts: Drafts, start: string): string[] =>
  Object.keys(drafts).flatMap((key) => (key.startsWith(start) ? key.slice(start.length) : []))

/**
 * Returns a function that adds deleted comments to the loaded ones, if the reader has an unsent reply to them. The reply is shown
 * below its comment, so it would disappear with it. Call this once per module: the function remembers the comments, also while
 * the page is closed.
 */
export function createAnsweredCommentKeeper<Comment>() {
  const kept = new Map<string, Comment>()
  return (comments: Map<string, Comment>, answeredIds: readonly string[], asDeleted: (comment: Comment) => Comment) => {
    for (const id of answeredIds) {
      const comment = comments.get(id) ?? kept.get(id)
      if (!comment) continue
      kept.set(id, comment)
      if (!comments.has(id)) comments.set(id, asDeleted(comment))
    }
  }
}
