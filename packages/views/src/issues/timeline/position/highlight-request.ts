import { useState } from 'react'
import { useScrollRestorationAdapter, type ScrollRestorationAdapter } from '../../../platform/scroll-restoration.tsx'

/** The host's request to scroll to a comment and highlight it. */
export interface IssueHighlightProps {
  highlightCommentId?: string | undefined
  /** Identifies the request. Pass a new value to scroll to the same comment again. */
  highlightRequestToken?: number | string | undefined
  /** Whether the request with this token is still open. */
  highlightRequestPending?: boolean
  /** Called when the comment is in view, or the reader has scrolled away meanwhile. */
  onHighlightLanded?: (() => void) | undefined
}

/** The view state entry with the comment that a page has already scrolled to. The host clears it to repeat the request. */
export const issueHighlightMementoKey = (issueId: string): string => `issue-highlight:${issueId}`

/** Whether the page still has to scroll to the comment. When the reader returns to a page, their last position is restored instead. */
export function isHighlightOpen(
  adapter: ScrollRestorationAdapter | null,
  issueId: string,
  { highlightCommentId, highlightRequestPending = false }: IssueHighlightProps,
): boolean {
  if (highlightCommentId === undefined) return false
  return highlightRequestPending || adapter?.getViewState?.(issueHighlightMementoKey(issueId)) !== highlightCommentId
}

/** Whether a page opens at a requested comment instead of the last position. */
export function useOpensAtHighlight(issueId: string, request: IssueHighlightProps): boolean {
  const adapter = useScrollRestorationAdapter()
  const [opensAtHighlight] = useState(() => isHighlightOpen(adapter, issueId, request))
  return opensAtHighlight
}
