import { useState } from 'react'
import { useScrollRestorationAdapter, type ScrollRestorationAdapter } from '../../../platform/scroll-restoration.tsx'

/** The comment that a host asks the page to go to. */
export interface IssueHighlightProps {
  highlightCommentId?: string | undefined
  /** A new value asks to go to the comment again. */
  highlightRequestToken?: number | string | undefined
  /** Whether the request with this token is still open. */
  highlightRequestPending?: boolean
  /** The comment is in view, or the reader has scrolled elsewhere on the way. */
  onHighlightLanded?: (() => void) | undefined
}

/** Where a page remembers, for each address of a tab, which comment it has gone to. Without a value it goes there again. */
export const issueHighlightMementoKey = (issueId: string): string => `issue-highlight:${issueId}`

/** Whether the page has still to go to the comment. On the way back to a page, the reader finds the place that they had left. */
export function isHighlightOpen(
  adapter: ScrollRestorationAdapter | null,
  issueId: string,
  { highlightCommentId, highlightRequestPending = false }: IssueHighlightProps,
): boolean {
  if (highlightCommentId === undefined) return false
  return highlightRequestPending || adapter?.getViewState?.(issueHighlightMementoKey(issueId)) !== highlightCommentId
}

/** Whether a page opens at a comment rather than at the place where it was left. */
export function useOpensAtHighlight(issueId: string, request: IssueHighlightProps): boolean {
  const adapter = useScrollRestorationAdapter()
  const [opensAtHighlight] = useState(() => isHighlightOpen(adapter, issueId, request))
  return opensAtHighlight
}
