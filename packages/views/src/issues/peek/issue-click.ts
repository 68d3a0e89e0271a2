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

/** A plain click opens what the person prefers, Shift the other one. Null: the link knows what to do with this click. */
export function resolveIssueClick(
  { button, metaKey, ctrlKey, altKey, shiftKey }: Click,
  openMode: IssueOpenMode = 'page',
): IssueOpenMode | null {
  if (button !== 0 || metaKey || ctrlKey || altKey) return null
  if (!shiftKey) return openMode
  return openMode === 'page' ? 'peek' : 'page'
}

/**
 * For whatever opens an issue inside a view. The answer says whether the click has been dealt with; otherwise the caller goes to the
 * issue's page. A keyboard's Enter comes without an event.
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

/** Shift would select text on its way to the click. */
export const keepSelection = (event: MouseEvent) => {
  if (event.shiftKey) event.preventDefault()
}

/** To be spread on an issue's link inside a view. Elsewhere the link stays as it is. */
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
