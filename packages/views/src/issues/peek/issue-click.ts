import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useCallback, useMemo, type MouseEvent } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useIssueOpeningStore, type IssueOpenMode } from './issue-opening-store.ts'
import { useIssuePeekActions } from './peek-contexts.ts'

type Click = Pick<MouseEvent, 'button' | 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey'>
type PeekClick = Click & Pick<MouseEvent, 'defaultPrevented' | 'preventDefault'>
type PeekedIssue = Pick<Issue, 'id' | 'identifier'>

/**
 * Returns what a click on an issue opens. A plain click opens what the user prefers, and Shift+click the opposite. Returns null for clicks
 * that the link handles itself, such as opening a new tab.
 */
export function resolveIssueClick(
  { button, metaKey, ctrlKey, altKey, shiftKey }: Click,
  openMode: IssueOpenMode = 'page',
): IssueOpenMode | null {
  if (button !== 0 || metaKey || ctrlKey || altKey) return null
  if (!shiftKey) return openMode
  return openMode === 'page' ? 'peek' : 'page'
}

/**
 * Returns a function that handles clicks on an issue in a view with a side peek. It returns false if the caller must open the issue's page
 * itself. Call it without an event if the issue was opened with Enter.
 */
export function useIssuePeekClick() {
  const peek = useIssuePeekActions()
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  return useCallback(
    (issue: PeekedIssue, event?: PeekClick): boolean => {
      if (!peek || event?.defaultPrevented) return false
      const { openMode } = useIssueOpeningStore.getState()
      const target = event ? resolveIssueClick(event, openMode) : openMode
      if (target === 'peek') {
        event?.preventDefault()
        if (event?.shiftKey) peek.toggle(issue.id)
        else peek.open(issue.id)
        return true
      }
      if (target === 'page' && event?.shiftKey) {
        event.preventDefault()
        push(paths.issueDetail(issueRouteRef(issue)))
        return true
      }
      return false
    },
    [peek, push, paths],
  )
}

/** Prevents Shift+click from selecting text. */
export const keepSelection = (event: MouseEvent) => {
  if (event.shiftKey) event.preventDefault()
}

/** Returns event handlers for a link to an issue. They are only needed in a view with a side peek, so there are none elsewhere. */
export function useIssuePeekLinkProps({ id, identifier }: PeekedIssue) {
  const hasPeek = useIssuePeekActions() !== null
  const click = useIssuePeekClick()
  return useMemo(
    () =>
      hasPeek
        ? { onMouseDown: keepSelection, onClick: (event: MouseEvent) => void click({ id, identifier }, event) }
        : {},
    [hasPeek, click, id, identifier],
  )
}
