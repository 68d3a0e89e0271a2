import { useInboxFilterStore } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import { filterInboxItems } from '@quorvel/core/inbox/filters/filter-inbox-items.ts'
import { EMPTY_INBOX_FILTERS } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useLayoutEffect, useMemo, useState, type ReactNode } from 'react'
import { CollapsedNavTrigger } from '../../layout/app-shell/collapsed-nav-trigger.tsx'
import { useRegisterCommandBarContext } from '../../search/command-bar-context.ts'
import { useInboxBulkActions } from '../menus/use-bulk-actions.ts'
import { InboxEmptyState } from '../page/inbox-empty-state.tsx'
import { InboxIssueDetail } from '../page/inbox-issue-detail.tsx'
import { InboxListPanel, tabLoad, TabLoadFailed } from '../page/inbox-list-panel.tsx'
import { InboxNotificationDetail } from '../page/inbox-notification-detail.tsx'
import { useInboxPageKeys } from '../page/use-inbox-page-keys.ts'
import { type InboxPageState, useInboxPage } from '../page/use-inbox-page.ts'
import { useInboxTabNames } from '../tabs/inbox-tabs.tsx'

/** The inbox page, which shows the open notification. The list is in the work panel, or on this page while that is closed. */
export default function InboxPage() {
  const page = useInboxPage()
  useInboxPageKeys(page)
  useInboxCommands(page)
  const { issueId, detailItem, hasList, list, selectedKey, lookup } = page
  if (issueId) return <InboxIssueDetail page={page} issueId={issueId} />
  if (detailItem)
    return (
      <div className="flex h-full min-h-0 flex-col">
        {hasList && <TabHeader page={page} />}
        <InboxNotificationDetail page={page} item={detailItem} />
      </div>
    )
  const isLoading = list.load === 'loading'
  if (hasList) return isLoading ? <ListSkeleton /> : <InboxListPanel page={page} />
  const isLookingForRow = selectedKey !== null && lookup.isLooking
  return isLoading || tabLoad(page) === 'loading' || isLookingForRow ? <DetailSkeleton /> : <EmptyCanvas page={page} />
}

function TabHeader({ page }: { page: InboxPageState }) {
  const name = useInboxTabNames()[page.tab]
  return (
    <PageHeader leading={<CollapsedNavTrigger />}>
      <h1 className="text-title-sm">{name}</h1>
    </PageHeader>
  )
}

/** Whether the reader has just left the last row, for example by deleting it. */
function useHasLeftLastRow(ws: string): boolean {
  const [hasLeft, setHasLeft] = useState(false)
  useLayoutEffect(() => {
    if (useInboxSelectionStore.getState().consumeTransition(ws, '') !== null) setHasLeft(true)
  }, [ws])
  return hasLeft
}

function EmptyCanvas({ page }: { page: InboxPageState }) {
  const { ws, tab, list, snoozed, archived, open } = page
  const { notifications } = list
  const clearFilters = useInboxFilterStore((state) => state.clearFilters)
  const hasLeftLastRow = useHasLeftLastRow(ws)
  // The rows that would be shown without filters, because the filters can hide all of them.
  const activeRows = useMemo(() => filterInboxItems(notifications, EMPTY_INBOX_FILTERS), [notifications])
  const visibleCount = { inbox: list.rows, snoozed: snoozed.rows, archived: archived.items }[tab].length
  const handleClearFiltersAndContinue = () => {
    clearFilters(ws)
    if (activeRows[0]) open(inboxRowKey(activeRows[0]), 'inbox')
  }
  let content: ReactNode = (
    <InboxEmptyState
      wsId={ws}
      tab={tab}
      visibleCount={visibleCount}
      totalActiveCount={activeRows.length}
      hasActiveFilters={list.filtered}
      inboxZeroRises={hasLeftLastRow}
      onClearFiltersAndContinue={handleClearFiltersAndContinue}
    />
  )
  if (tabLoad(page) === 'failed')
    content = (
      <div className="flex flex-1 flex-col justify-center">
        <TabLoadFailed page={page} />
      </div>
    )
  return (
    <div className="flex h-full min-h-0 flex-col">
      <TabHeader page={page} />
      {content}
    </div>
  )
}

const DetailSkeleton = () => (
  <div className="flex flex-col gap-3 p-6">
    <Skeleton className="h-7 w-1/2" />
    <Skeleton className="h-4 w-1/3" />
  </div>
)

const ListSkeleton = () => (
  <div className="flex h-full flex-col">
    <div className="flex h-12 items-center px-5">
      <Skeleton className="h-5 w-24" />
    </div>
    {Array.from({ length: 5 }, (_row, index) => (
      <div key={index} className="flex h-16 items-center gap-3 px-5">
        <Skeleton className="size-10 flex-none rounded-full" />
        <div className="flex flex-1 flex-col gap-2">
          <Skeleton className="h-4 w-3/4" />
          <Skeleton className="h-3 w-1/2" />
        </div>
      </div>
    ))}
  </div>
)

const unfilteredList = { rows: [], filtered: false }

/** Tells the command bar which commands the inbox offers, and for which notification. */
function useInboxCommands({ tab, detailItem, settledRow, actions, list }: InboxPageState): void {
  const { markAllRead, archiveAllRead } = useInboxBulkActions(actions, tab === 'inbox' ? list : unfilteredList)
  const item = tab === 'inbox' && !settledRow ? detailItem : undefined
  useRegisterCommandBarContext(
    useMemo(
      () => ({
        kind: 'inbox' as const,
        ...(item && { item }),
        archive: () => item && actions.archive(item),
        markUnread: () => item && actions.markUnread(item),
        markAllRead,
        archiveAllRead,
      }),
      [item, actions, markAllRead, archiveAllRead],
    ),
  )
}
