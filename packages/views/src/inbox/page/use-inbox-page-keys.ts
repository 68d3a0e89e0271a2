import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { type InboxTab, useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { useViewStateWriter } from '../../platform/scroll-restoration.tsx'
import { issueHighlightMementoKey } from '../../issues/timeline/position/highlight-request.ts'
import { useInboxShortcut } from '../actions/inbox-shortcuts.ts'
import type { InboxPageState } from './use-inbox-page.ts'

type Direction = 'next' | 'prev'

/**
 * Returns the tab whose notifications are listed on the screen: "inbox", "snoozed" or "archived". It can differ from the tab
 * of the open notification, because choosing another tab in the work panel leaves the notification open.
 */
function useListTab({ ws, tab, hasList }: InboxPageState): InboxTab {
  const panelTab = useInboxSelectionStore((state) => state.sectionTabByWorkspace[ws] ?? 'inbox')
  return hasList ? tab : panelTab
}

/** Returns the rows of a tab, in the order in which the shortcuts select them. */
function targetsOf({ list, snoozed, archived }: InboxPageState, tab: InboxTab) {
  if (tab === 'snoozed') return snoozed.rows.map(({ issue_id }) => ({ key: issue_id, issueId: issue_id }))
  const rows = tab === 'archived' ? archived.items : list.rows
  return rows.map((row) => ({ key: inboxRowKey(row), issueId: row.issue_id }))
}

/**
 * Handles the keyboard shortcuts of the inbox page. The bar above an issue also listens for the archive shortcut. The
 * first listener marks the key press as handled, so that the other one ignores it.
 */
export function useInboxPageKeys(page: InboxPageState): void {
  const { ws, tab, selectedKey, detailItem, settledRow, actions, archive, isMovingOn, open } = page
  const writeViewState = useViewStateWriter()
  const listTab = useListTab(page)
  const stepSelection = (direction: Direction) => {
    const targets = targetsOf(page, listTab)
    const current = listTab === tab ? targets.findIndex(({ key }) => key === selectedKey) : -1
    const first = direction === 'next' ? 0 : targets.length - 1
    const target = targets[current === -1 ? first : current + (direction === 'next' ? 1 : -1)]
    if (!target) return
    const selection = useInboxSelectionStore.getState()
    if (target.issueId) {
      // Open the issue at its latest activity and not at the last scroll position.
      writeViewState(issueHighlightMementoKey(target.issueId), undefined)
      selection.requestLanding(target.issueId)
    }
    selection.recordTransition(ws, target.key, direction)
    open(target.key, listTab)
    // The row that was clicked before would go on looking focused, and Enter would open it again.
    const { activeElement } = document
    if (activeElement instanceof HTMLElement && activeElement.closest('[data-inbox-row]')) activeElement.blur()
  }
  useInboxShortcut('nextInboxItem', () => stepSelection('next'))
  useInboxShortcut('prevInboxItem', () => stepSelection('prev'))

  const isLive = tab === 'inbox' && detailItem !== undefined && !settledRow
  useInboxShortcut('markInboxUnread', isLive ? () => actions.toggleRead(detailItem) : null)

  const finish = () => {
    if (!detailItem) return
    if (tab === 'archived') archive.restoreArchivedItem(detailItem)
    else if (settledRow) actions.leave(detailItem, settledRow.reason)
    else actions.archive(detailItem)
  }
  // An archived notification stays open until the next one has opened. Ignore the shortcut until then, so that it isn't archived twice.
  useInboxShortcut('archiveInboxItem', detailItem && !isMovingOn ? finish : null)
}
