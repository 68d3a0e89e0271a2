import { inboxTabFromParam } from '@quorvel/core/inbox/inbox-tab.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useLayoutEffect, useRef } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useSidebarKeptStore } from './tree/kept-items.ts'
import { segmentUnder, useOpenIssue } from './work/use-open-issue.ts'

/**
 * Lists keep showing the row of the open item when an edit removes it from them. This component drops such rows as soon
 * as the page shows something else.
 */
export function KeptRowsRelease(): null {
  const wsId = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { pathname, searchParams } = useNavigation()
  const segment = segmentUnder(paths.issues(), pathname)
  const issue = useOpenIssue(wsId, segment)
  // Undefined until the page has found the issue of an identifier.
  const issueId = segment === null ? null : (issue?.id ?? (isIssueUuid(segment) ? segment : undefined))
  const projectId = segmentUnder(paths.projects(), pathname)
  const isInbox = pathname === paths.inbox()
  const pageKey = isInbox ? searchParams.get('issue') : null
  const inboxKey = inboxTabFromParam(searchParams.get('view')) === 'inbox' ? pageKey : null

  const wasInbox = useRef(false)
  useLayoutEffect(() => {
    const inbox = useInboxSelectionStore.getState()
    if (!isInbox) inbox.clearSectionTabSync(wsId)
    if (issueId === undefined) return
    const namesOf = (...ids: (string | null)[]) => ids.filter((id) => id !== null)
    useSidebarKeptStore.getState().release(namesOf(issueId, projectId))
    if (wsId) {
      inbox.releaseRows(wsId, namesOf(issueId, inboxKey))
      // The Inbox page offers to undo the last action. It ends with the page, unless its own issue was opened from
      // elsewhere.
      const cleared = inbox.lastClearedByWorkspace[wsId]
      if (cleared && !isInbox && (wasInbox.current || cleared.key !== issueId)) inbox.clearLastCleared(wsId)
    }
    wasInbox.current = isInbox
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- in most tabs of the inbox, only `pageKey` changes when another issue opens
  }, [wsId, issueId, projectId, inboxKey, isInbox, pageKey])
  return null
}
