/*
 * Builds the inbox column from the page state: a header with tabs, filters and bulk actions, then
 * filter chips, messages about a pending or failed lookup, and the list itself. The open tab picks
 * the data source, and that source's load state decides between the list and an error with a
 * retry. Selection isn't kept here: rows call the page's open function and are marked by its
 * selectedKey. Inbox and archive share one row component, while snoozed items have a list of their
 * own, without filters or bulk actions.
 */
import { useInboxFilterStore } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import { inboxFilterCount } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { inboxListLoad, type InboxListLoad } from '@quorvel/core/inbox/section-list.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { AlarmClock, Archive, Ellipsis, Inbox } from 'lucide-react'
import { useState } from 'react'
import { CollapsedNavTrigger } from '../../layout/app-shell/collapsed-nav-trigger.tsx'
import { LoadFailed } from '../../layout/collection-list/collection-page-state.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'
import { useInboxUnsubscribable } from '../actions/use-unsubscribe-archive.ts'
import { InboxFilterChipsBar } from '../filters/inbox-filter-chips-bar.tsx'
import { InboxFilterMenu } from '../filters/inbox-filter-menu.tsx'
import { BulkActionItems } from '../menus/bulk-action-items.tsx'
import { InboxContextMenuProvider } from '../menus/inbox-context-menu.tsx'
import { InboxArchiveAllDialog } from '../menus/inbox-dialogs.tsx'
import { useInboxBulkActions } from '../menus/use-bulk-actions.ts'
import { useInboxListMenu } from '../menus/use-list-menu.tsx'
import { InboxTabs } from '../tabs/inbox-tabs.tsx'
import { useInboxTabPrefetch } from '../tabs/use-inbox-prefetch.ts'
import { InboxList } from './inbox-list.tsx'
import { SnoozedInboxList } from './snoozed-inbox-list.tsx'
import type { InboxPageState } from './use-inbox-page.ts'
import { prepareOpening } from './use-read-while-open.ts'

/** The list of notifications on the inbox page, for when the work panel, which otherwise contains it, is closed. */
export function InboxListPanel({ page }: { page: InboxPageState }) {
  // The page state is created by the caller and passed down whole, so the header, the list and the
  // error state work from the same tab and data within a render.
  const { ws, tab, list, snoozed, archived, lookup, open } = page
  const { t } = useT('inbox')
  const unread = useInboxUnreadCount(ws)
  const prefetchTab = useInboxTabPrefetch(ws, archived)
  // The archive has its own items, filters and issue field support, and this flag switches between
  // them and those of the list. Priority support and the active issue ids come from the list on
  // both tabs.
  const isArchive = tab === 'archived'
  return (
    <div className="flex h-full min-h-0 flex-col">
      <PanelHeader
        as="h1"
        leading={<CollapsedNavTrigger />}
        title={
          <InboxTabs
            size="page"
            tab={tab}
            unread={unread}
            snoozed={snoozed.rows.length}
            onSelect={(next) => open(null, next)}
            onPrefetch={prefetchTab}
          />
        }
      >
        {tab !== 'snoozed' && (
          <InboxFilterMenu
            wsId={ws}
            items={isArchive ? archived.items : list.notifications}
            priorityFilterSupport={list.priorityFilterSupport}
            issueFieldsSupport={isArchive ? archived.issueFieldsSupport : list.issueFieldsSupport}
            activeIssueIds={list.activeIssueIds}
            archived={isArchive}
          />
        )}
        {tab === 'inbox' && <BulkMenu page={page} />}
      </PanelHeader>
      {tab !== 'snoozed' && <InboxFilterChipsBar wsId={ws} filters={isArchive ? archived.filters : list.filters} />}
      {lookup.isLooking && (
        <p role="status" className="px-5 pb-2 text-caption text-muted-foreground">
          {t(($) => $.list.loading_selection)}
        </p>
      )}
      {lookup.hasFailed && (
        <div role="alert" className="flex items-center gap-2 px-5 pb-2 text-caption text-destructive">
          {t(($) => $.errors.archived_lookup_failed)}
          <Button size="xs" variant="outline" disabled={lookup.isFetching} onClick={lookup.retry}>
            {t(($) => $.list.retry)}
          </Button>
        </div>
      )}
      <TabList page={page} />
    </div>
  )
}

/**
 * The overflow menu of the inbox tab. The same bulk actions serve the menu entries and the
 * confirmation dialog, so archiving everything runs through archiveAll only after onConfirm.
 */
function BulkMenu({ page: { actions, list } }: { page: InboxPageState }) {
  const { t } = useT('common')
  const bulkActions = useInboxBulkActions(actions, list)
  // Held here, and the dialog is rendered beside the menu, so the question stays open when the
  // menu closes and its content unmounts. The count in the dialog is the number of rows in the
  // list, which can be lower than that of list.notifications.
  const [isAsking, setAsking] = useState(false)
  const label = t(($) => $.more_actions)
  return (
    <>
      <DropdownMenu>
        <TooltipHint label={label} side="bottom">
          <DropdownMenuTrigger render={<Button variant="ghost" size="icon-sm" aria-label={label} />}>
            <Ellipsis />
          </DropdownMenuTrigger>
        </TooltipHint>
        <DropdownMenuContent align="end" className="w-auto">
          <BulkActionItems actions={bulkActions} onArchiveAll={() => setAsking(true)} />
        </DropdownMenuContent>
      </DropdownMenu>
      <InboxArchiveAllDialog
        open={isAsking}
        count={list.rows.length}
        onClose={() => setAsking(false)}
        onConfirm={bulkActions.archiveAll}
      />
    </>
  )
}

/** The list of the open tab, or its error state. */
function TabList({ page }: { page: InboxPageState }) {
  const { ws, tab, selectedKey, snoozed, open } = page
  // Checked before the tab is told apart, so one error state covers the three tabs. Any load state
  // other than failed goes on to the list component.
  if (tabLoad(page) === 'failed') return <TabLoadFailed page={page} />
  if (tab === 'snoozed')
    return <SnoozedInboxList wsId={ws} rows={snoozed.rows} selectedKey={selectedKey} onSelect={(id) => open(id)} />
  // Past the two returns above, tab can only be inbox or archived, which is what the narrower view
  // type accepts.
  return <NotificationRows page={page} view={tab} />
}

/** Whether the open tab's list has loaded. */
export const tabLoad = ({ tab, list, snoozed, archived }: InboxPageState): InboxListLoad =>
  ({ inbox: list.load, snoozed: snoozed.load, archived: inboxListLoad(archived.query) })[tab]

/**
 * Shows the failure of the open tab, with a retry that reloads only that tab's source. The title
 * differs for the archive, while inbox and snoozed share one.
 */
export function TabLoadFailed({ page: { tab, list, snoozed, archived } }: { page: InboxPageState }) {
  const { t } = useT('inbox')
  const { query } = archived
  // Indexing by tab keeps icon, busy flag and retry callback together, so a retry can't be paired
  // with another tab's state. A new tab needs an entry here and in tabLoad.
  const failed = {
    inbox: { icon: Inbox, isRetrying: list.isFetching, onRetry: list.retry },
    snoozed: { icon: AlarmClock, isRetrying: snoozed.isFetching, onRetry: snoozed.retry },
    archived: { icon: Archive, isRetrying: query.isFetching, onRetry: () => void query.refetch() },
  }[tab]
  return (
    <LoadFailed
      size="compact"
      title={tab === 'archived' ? t(($) => $.errors.archived_load_failed) : t(($) => $.errors.load_failed)}
      retryLabel={t(($) => $.list.retry)}
      {...failed}
    />
  )
}

/**
 * Rendered at the same position without a key for both views, so within a mounted panel a direct
 * switch between inbox and archive keeps this instance, along with the row heights stored in
 * InboxList. State added here would therefore survive the switch too.
 */
function NotificationRows({ page, view }: { page: InboxPageState; view: 'inbox' | 'archived' }) {
  const { ws, selectedKey, list, archived, actions, archive, open } = page
  const { t } = useT('inbox')
  const clearFilters = useInboxFilterStore((state) => state.clearFilters)
  const canUnsubscribe = useInboxUnsubscribable(ws)
  // Paging exists only for the archive. While the query has a next page, InboxList gets a callback
  // that fetches it; in the inbox, or after the last page, it gets undefined and treats the list
  // as complete.
  const { query } = archived
  const isArchive = view === 'archived'
  const items = isArchive ? archived.items : list.rows
  // The hook gets the same items that are shown. Its menuActions serve both the context menu and
  // the row button, and the dialog it returns must be rendered, which happens below the list.
  const { menuActions, dialog } = useInboxListMenu({ view, items, actions, archive, canUnsubscribe })
  // With at least one filter set, an empty list gets its own text and a button that clears the
  // filters of this workspace. With a count of 0 neither prop is passed, and InboxList uses its
  // default text.
  const isFiltered = inboxFilterCount(isArchive ? archived.filters : list.filters) > 0
  // The item goes to prepareOpening before open changes the selection. The page is opened by row
  // key, not by id, because InboxList compares selectedKey with inboxRowKey too.
  const select = (item: InboxItem) => {
    prepareOpening(item)
    open(inboxRowKey(item))
  }
  return (
    <InboxContextMenuProvider view={view} actions={menuActions}>
      <InboxList
        items={items}
        view={view}
        selectedKey={selectedKey}
        onLoadMore={isArchive && query.hasNextPage ? () => void query.fetchNextPage() : undefined}
        loadingMore={query.isFetchingNextPage}
        loadMoreError={query.isFetchNextPageError}
        onSelect={select}
        onAction={menuActions.onAction}
        {...(isFiltered && {
          emptyLabel: t(($) => $.filters.empty),
          emptyAction: (
            <Button size="sm" variant="outline" onClick={() => clearFilters(ws)}>
              {t(($) => $.filters.clear)}
            </Button>
          ),
        })}
      />
      {dialog}
    </InboxContextMenuProvider>
  )
}
