import { archivedInboxLookupOptions } from '@quorvel/core/inbox/cache/archived-inbox.ts'
import {
  deduplicateArchivedInboxItems,
  inboxRowKey,
  withCommentAnchor,
} from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useInboxSelectionStore, type InboxTab } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { inboxTabFromParam } from '@quorvel/core/inbox/inbox-tab.ts'
import { inboxTabHref } from '@quorvel/core/inbox/open-row.ts'
import { useFilteredInboxRows } from '@quorvel/core/inbox/use-filtered-inbox-rows.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useArchiveTabActions } from '../actions/use-archive-tab-actions.ts'
import { useInboxActions } from '../actions/use-inbox-actions.ts'
import { useArchivedInboxRows } from '../tabs/use-archived-rows.ts'
import { useSnoozedInboxRows } from '../tabs/use-snoozed-rows.ts'
import { useMissingRow } from './use-missing-row.ts'
import { useReadWhileOpen } from './use-read-while-open.ts'

/** Returns the state of the inbox page: the open notification according to the URL, the lists of all tabs, and their actions. */
export function useInboxPage() {
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { searchParams, push } = useNavigation()
  const sidebar = useSidebarSafe()
  const tab = inboxTabFromParam(searchParams.get('view'))
  const selectedKey = searchParams.get('issue') || null
  const keyOn = (shown: InboxTab) => (tab === shown ? selectedKey : null)

  const list = useFilteredInboxRows(ws, keyOn('inbox'))
  const snoozed = useSnoozedInboxRows(ws)
  const archived = useArchivedInboxRows(ws, tab === 'archived')
  const actions = useInboxActions(list.rows, keyOn('inbox'))
  const archive = useArchiveTabActions(archived.items, keyOn('archived'))

  const lookup = useArchivedRow(ws, keyOn('archived'), archived.items, archived.query.isSuccess)
  const liveRow = useLiveRow(list, keyOn('inbox'))
  const found = tab === 'archived' ? lookup.item : liveRow
  // Keeps the open notification visible, even if somebody restores or deletes it.
  const detailItem = useLastItem(selectedKey && tab !== 'snoozed' ? `${tab}:${selectedKey}` : null, found)
  const issueId = tab === 'snoozed' ? selectedKey : (detailItem?.issue_id ?? null)
  const settledRow = list.kept && list.kept.reason !== 'filtered' && tab === 'inbox' ? list.kept : null
  // True while the open row has been left but the URL hasn't changed yet.
  const isMovingOn = useInboxSelectionStore(
    (state) => selectedKey !== null && state.leftRowKeyByWorkspace[ws] === selectedKey,
  )

  useReadWhileOpen(tab === 'inbox' && !settledRow ? detailItem : undefined, keyOn('inbox'))
  const missing = useMissingRow(ws, keyOn('inbox'), list.load === 'loaded' && !detailItem && !isMovingOn)

  const open = (key: string | null, shownTab = tab) => push(inboxTabHref(paths, shownTab, key))
  return {
    ws,
    /** Whether this page shows the list, because the work panel with the list is closed or the window is too narrow for it. */
    hasList: sidebar !== null && (sidebar.isCompact || !sidebar.open),
    tab,
    selectedKey,
    list,
    snoozed,
    archived,
    actions,
    archive,
    detailItem,
    issueId,
    settledRow,
    isMovingOn,
    lookup: tab === 'archived' ? lookup : missing,
    open,
  }
}

export type InboxPageState = ReturnType<typeof useInboxPage>

/** Returns the open notification. It is also found if the filters hide its row. */
function useLiveRow({ rows, notifications }: ReturnType<typeof useFilteredInboxRows>, key: string | null) {
  return useMemo(() => {
    if (key === null) return undefined
    const row = rows.find((item) => inboxRowKey(item) === key)
    if (row) return row
    const group = notifications.filter((item) => inboxRowKey(item) === key)
    return group[0] && withCommentAnchor(group[0], group)
  }, [rows, notifications, key])
}

/** Returns the open archived notification. It is loaded separately if its page of the archive hasn't been loaded. */
function useArchivedRow(ws: string, key: string | null, items: readonly InboxItem[], isLoaded: boolean) {
  const listed = key === null ? undefined : items.find((item) => inboxRowKey(item) === key)
  const isNeeded = key !== null && isLoaded && !listed
  const query = useQuery({ ...archivedInboxLookupOptions(ws, key ?? ''), enabled: isNeeded && ws !== '' })
  const { data, refetch } = query
  const item = useMemo(
    () => listed ?? deduplicateArchivedInboxItems(data?.items ?? []).find((row) => inboxRowKey(row) === key),
    [listed, data, key],
  )
  return {
    item,
    isLooking: isNeeded && query.isFetching && !query.isError,
    hasFailed: isNeeded && query.isError,
    isFetching: query.isFetching,
    retry: () => void refetch(),
  }
}

function useLastItem(place: string | null, item: InboxItem | undefined): InboxItem | undefined {
  const [last, setLast] = useState<{ place: string; item: InboxItem }>()
  if (place !== null && item && (last?.place !== place || last.item !== item)) setLast({ place, item })
  if (place === null) return undefined
  return item ?? (last?.place === place ? last.item : undefined)
}
