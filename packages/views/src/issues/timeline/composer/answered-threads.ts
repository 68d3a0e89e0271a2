import type { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'

type Drafts = ReturnType<typeof useCommentDraftStore.getState>['drafts']

/** Returns the ids of the threads with an unsent reply. `start` is the part of the draft's key before the id. */
export const answeredThreads = (drafts: Drafts, start: string): string[] =>
  Object.keys(drafts).flatMap((key) => (key.startsWith(start) ? key.slice(start.length) : []))
