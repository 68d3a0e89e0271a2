import type { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'

type Drafts = ReturnType<typeof useCommentDraftStore.getState>['drafts']

/** Returns the ids of the threads with an unsent reply. `start` is the part of the draft's key before the id. */
export const answeredThreads = (drafts: Drafts, start: string): string[] =>
  Object.keys(drafts).flatMap((key) => (key.startsWith(start) ? key.slice(start.length) : []))

/**
 * Returns a function that adds deleted comments with an unsent reply to the loaded ones. The reply would otherwise have no place.
 * Create it outside of the component, so that it still knows them when the reader comes back to the page.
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
