import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useState } from 'react'
import { issueHighlightMementoKey, type IssueHighlightProps } from '../../issues/timeline/position/highlight-request.ts'
import { useScrollRestorationAdapter } from '../../platform/scroll-restoration.tsx'

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/**
 * Returns the comment to which the issue's page scrolls. This is the first comment that was unread when the row was opened. It is kept,
 * because marking the notification as read would change it. `isFetching` tells whether the list that contains `item` is being refetched.
 */
export function useIssueLanding(
  issueId: string,
  item: InboxItem | undefined,
  isFetching: boolean,
): IssueHighlightProps {
  const landing = useInboxSelectionStore((state) => state.landing)
  const completeLanding = useInboxSelectionStore((state) => state.completeLanding)
  const request = landing?.issueId === issueId ? landing : null
  const opening = `${issueId} ${request?.token ?? ''}`
  const [target, setTarget] = useState<{ opening: string; commentId: string | undefined }>()
  const adapter = useScrollRestorationAdapter()
  const [isCachedList, setIsCachedList] = useState(isFetching)
  if (isCachedList && !isFetching) {
    setIsCachedList(false)
    // The page has opened with a cached list. If the refetched list has a new comment, the page scrolls there instead.
    if (item && !item.read) setTarget(undefined)
  }
  if (item && target?.opening !== opening) {
    // When the reader goes back to an issue, the page restores their position only if it gets the same comment as last time.
    const isReturn = item.read && (!request || request.landed)
    const lastCommentId = isReturn ? adapter?.getViewState?.(issueHighlightMementoKey(issueId)) : undefined
    setTarget({ opening, commentId: textOf(lastCommentId) ?? textOf(item.details?.['comment_id']) })
  }
  const commentId = target?.opening === opening ? target.commentId : undefined
  if (commentId === undefined) return {}
  return {
    highlightCommentId: commentId,
    ...(request && {
      highlightRequestToken: request.token,
      highlightRequestPending: !request.landed,
      onHighlightLanded: () => completeLanding(request.token),
    }),
  }
}
