import { commentDraftKeys, type useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'

type Drafts = ReturnType<typeof useCommentDraftStore.getState>['drafts']

/** Returns the ids of an issue's threads with an unsent reply. */
export function answeredThreads(drafts: Drafts, issueId: string): string[] {
  const prefix = commentDraftKeys.reply(issueId, '')
  return Object.keys(drafts).flatMap((key) => (key.startsWith(prefix) ? key.slice(prefix.length) : []))
}
