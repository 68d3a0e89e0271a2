/*
 * Puts the inbox section together: tabs in the heading, the filter and settings buttons beside
 * them, and the list of the open tab below. The open tab lives in a store for each workspace and
 * follows the URL of the inbox page, while the live rows arrive from the caller. The data hooks
 * for all three tabs run in the section component, because the heading, the filter menu and the
 * context menu need them too, and only the open tab's list is mounted. Rows get their actions and
 * their prefetching through one shared handlers object.
 */
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { type InboxTab, useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { inboxTabFromParam } from '@quorvel/core/inbox/inbox-tab.ts'
import { inboxRowHref, inboxTabHref } from '@quorvel/core/inbox/open-row.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useIssueAgentState } from '../../issues/row-marks/use-issue-agent-state.ts'
import { PanelList } from '../../layout/list-column/panel-link.tsx'
import { SECTION_SETTINGS_REVEAL_CLASS } from '../../layout/list-column/panel-row.ts'
import { PanelSection } from '../../layout/list-column/panel-section.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AnimatedRows } from '../../popups/animated-rows.tsx'
import { useArchiveTabActions } from '../actions/use-archive-tab-actions.ts'
import { useInboxActions } from '../actions/use-inbox-actions.ts'
import { useInboxUnsubscribable } from '../actions/use-unsubscribe-archive.ts'
import { useKeptInboxRowText } from '../bar/use-kept-row-text.ts'
import { InboxFilterChipsBar } from '../filters/inbox-filter-chips-bar.tsx'
import { AnchoredInboxFilterMenu } from '../filters/inbox-filter-menu.tsx'
import { InboxContextMenuProvider } from '../menus/inbox-context-menu.tsx'
import { useInboxListMenu } from '../menus/use-list-menu.tsx'
import { InboxTabs } from '../tabs/inbox-tabs.tsx'
import { useArchivedInboxRows } from '../tabs/use-archived-rows.ts'
import { useInboxIssuePrefetch, useInboxTabPrefetch } from '../tabs/use-inbox-prefetch.ts'
import { useSnoozedInboxRows } from '../tabs/use-snoozed-rows.ts'
import { ArchivedSectionList } from './archived-section-list.tsx'
import { InboxRow, type InboxRowHandlers } from './inbox-row.tsx'
import { InboxSectionActions } from './inbox-section-actions.tsx'
import { InboxSectionSettings } from './inbox-section-settings.tsx'
import { InboxTabBody } from './inbox-tab-body.tsx'
import { INBOX_LIST, leavingRowClass } from './row-styles.ts'
import { LoadFailedNote, NoMatchesNote, SectionMoreButton, SectionNote } from './section-note.tsx'
import { SnoozedSectionList } from './snoozed-section-list.tsx'
import type { InboxSectionRows } from './use-inbox-section-rows.ts'
import { VirtualInboxList } from './virtual-inbox-list.tsx'

interface InboxSectionProps {
  wsId: string
  /**
   * Comes from the caller with the collapsed state, the row limit and the "show more" state, so
   * these outlive the list when another tab replaces it.
   */
  rows: InboxSectionRows
  /** The window's current path. */
  pathname: string
}

/** Longer lists only render the visible rows. Shorter ones render all, so that a row can animate when it leaves. */
const WINDOWED_FROM = 40

/** The inbox section of the work panel, with tabs for new, snoozed and archived notifications. */
export function InboxSection({ wsId, rows, pathname }: InboxSectionProps) {
  const { t: ofLayout } = useT('layout')
  const paths = useWorkspacePaths()
  const { tab, selectTab, openKeys, isListAsked } = useSectionTab(wsId, pathname)
  const section = useRef<HTMLElement>(null)
  // Runs when the page starts to ask for a choice, not on each render. With `nearest`, a section
  // that is already fully visible doesn't scroll.
  useEffect(() => {
    if (isListAsked) section.current?.scrollIntoView({ block: 'nearest' })
  }, [isListAsked])
  // The same limit applies to all three tabs.
  const { collapsed, limit, list } = rows
  const setCollapsed = useSidebarTreeStore((tree) => tree.setInboxCollapsed)
  const { showCount } = useSidebarTreeStore((tree) => tree.inboxSettings)
  const unread = useInboxUnreadCount(wsId)

  // Needed whichever tab is open, because the heading shows the number of snoozed rows.
  const snoozed = useSnoozedInboxRows(wsId)
  // The second argument is true only while the archived tab is open and the section is expanded.
  // Collapsing the section makes it false again.
  const archived = useArchivedInboxRows(wsId, tab === 'archived' && !collapsed)
  const prefetchTab = useInboxTabPrefetch(wsId, archived)
  const actions = useInboxActions(rows.rows, rows.openKey)
  const archive = useArchiveTabActions(archived.items, openKeys.archived)
  const canUnsubscribe = useInboxUnsubscribable(wsId)
  // Two views cover three tabs. The snoozed tab counts as `inbox`, so the context menu and the
  // filter menu get the live items there, not the archived ones.
  const view = tab === 'archived' ? 'archived' : 'inbox'
  const { menuActions, dialog } = useInboxListMenu({
    view,
    items: view === 'archived' ? archived.items : rows.rows,
    actions,
    archive,
    canUnsubscribe,
  })
  // The inner callback is memoized so that it keeps its identity until the paths change. An inline
  // function would be new on each render and could defeat the memoized handlers below.
  const prefetchRow = useInboxIssuePrefetch(
    wsId,
    rows.rows,
    useCallback((item: InboxItem) => inboxRowHref(paths, item), [paths]),
    rows.openKey,
  )
  // Merged into one object for the rows. It keeps its identity as long as both parts do, so a
  // render for another reason doesn't hand the rows new handlers.
  const handlers = useMemo(() => ({ ...actions, prefetch: prefetchRow }), [actions, prefetchRow])

  // Shared by the actions menu, which attaches it to its button, and the filter menu, which uses
  // it as its anchor.
  const menuButton = useRef<HTMLButtonElement>(null)
  const [isFilterOpen, setFilterOpen] = useState(false)
  // Looks up the loading state of the open tab. `InboxTabBody` uses it to hold its height until
  // the new list can be measured, so a slow tab that isn't open must not count here.
  const isLoading = {
    inbox: list.load === 'loading',
    snoozed: snoozed.load === 'loading',
    archived: archived.query.isPending,
  }[tab]
  return (
    <PanelSection
      ref={section}
      label={ofLayout(($) => $.nav.inbox)}
      heading={
        <InboxTabs
          tab={tab}
          onSelect={selectTab}
          onPrefetch={prefetchTab}
          unread={showCount ? unread : 0}
          snoozed={snoozed.rows.length}
          expanded={!collapsed}
          className="-ml-1.5"
        />
      }
      action={
        <span className="flex flex-none items-center">
          <InboxSectionActions
            actions={actions}
            list={list}
            bulk={tab === 'inbox'}
            triggerRef={menuButton}
            filterOpen={isFilterOpen}
            onOpenFilter={() => setFilterOpen(true)}
            className={SECTION_SETTINGS_REVEAL_CLASS}
          />
          <InboxSectionSettings className={SECTION_SETTINGS_REVEAL_CLASS} />
          {isFilterOpen && (
            <AnchoredInboxFilterMenu
              open
              onOpenChange={setFilterOpen}
              anchor={menuButton}
              wsId={wsId}
              items={view === 'archived' ? archived.items : list.notifications}
              priorityFilterSupport={list.priorityFilterSupport}
              issueFieldsSupport={view === 'archived' ? archived.issueFieldsSupport : list.issueFieldsSupport}
              activeIssueIds={list.activeIssueIds}
              archived={view === 'archived'}
            />
          )}
        </span>
      }
      collapsed={collapsed}
      onCollapsedChange={setCollapsed}
    >
      {tab !== 'snoozed' && (
        <InboxFilterChipsBar wsId={wsId} filters={view === 'archived' ? archived.filters : list.filters} />
      )}
      <InboxContextMenuProvider view={view} actions={menuActions}>
        <InboxTabBody tab={tab} loading={isLoading}>
          {tab === 'inbox' && <LiveRows wsId={wsId} rows={rows} handlers={handlers} canUnsubscribe={canUnsubscribe} />}
          {tab === 'snoozed' && (
            <SnoozedSectionList wsId={wsId} list={snoozed} limit={limit} openKey={openKeys.snoozed} />
          )}
          {tab === 'archived' && (
            <ArchivedSectionList
              wsId={wsId}
              archived={archived}
              limit={limit}
              openKey={openKeys.archived}
              onRestore={archive.restoreArchivedItem}
            />
          )}
        </InboxTabBody>
      </InboxContextMenuProvider>
      {dialog}
    </PanelSection>
  )
}

/**
 * Returns the section's open tab. Whenever the URL of the inbox page changes, the section switches to the same tab. Users can then look at
 * other tabs without closing the open notification.
 */
function useSectionTab(wsId: string, pathname: string) {
  const paths = useWorkspacePaths()
  const { searchParams, push } = useNavigation()
  const isPage = pathname === paths.inbox()
  // Also computed on other pages, where the parameters may belong to something else. The values
  // below therefore check `isPage` first.
  const pageTab = inboxTabFromParam(searchParams.get('view'))
  const pageKey = isPage ? searchParams.get('issue') : null
  /** The page then asks the person to choose a notification. */
  const isListAsked = isPage && pageKey === null
  // Identifies what the inbox page shows, by its tab and its open notification. It is null on
  // other pages, so navigating away from the inbox leaves the section's tab alone.
  const address = isPage ? inboxTabHref(paths, pageTab, pageKey) : null
  const tab = useInboxSelectionStore((state) => state.sectionTabByWorkspace[wsId] ?? 'inbox')
  // Compares with the address recorded at the last sync, so a repeated run for the same address
  // doesn't undo a tab that the user has chosen since. `getState` reads the store without
  // subscribing, so a change in the store doesn't run this effect again.
  useEffect(() => {
    const { sectionTabSyncedUrlByWorkspace: synced, setSectionTab } = useInboxSelectionStore.getState()
    if (address !== null && synced[wsId] !== address) setSectionTab(wsId, pageTab, address)
  }, [wsId, address, pageTab])

  // Always changes the section, but navigates only if the page is waiting for a choice and shows
  // another tab. For example, choosing `snoozed` while the page lists `inbox` pushes the snoozed
  // address. If a notification is open, or the user is on another page, the URL stays as it is.
  const selectTab = (next: InboxTab) => {
    useInboxSelectionStore.getState().setSectionTab(wsId, next)
    // While no notification is open, the inbox page shows the state of the selected tab, so it must follow the section.
    if (isListAsked && next !== pageTab) push(inboxTabHref(paths, next))
  }
  // The key in the URL belongs to the page's tab, not to the section's. If the page shows a
  // snoozed notification, only `snoozed` gets the key, and the archived list marks no row as open.
  // The live list uses `rows.openKey` instead.
  const openKeys = {
    snoozed: pageTab === 'snoozed' ? pageKey : null,
    archived: pageTab === 'archived' ? pageKey : null,
  }
  return { tab, selectTab, openKeys, isListAsked }
}

interface LiveRowsProps {
  wsId: string
  rows: InboxSectionRows
  handlers: InboxRowHandlers
  canUnsubscribe: (item: InboxItem) => boolean
}

/**
 * Renders the live list, or a note if it has no rows. The "kept" row is one that `list` singles
 * out, and it gets its own text and counts as read.
 */
function LiveRows({ wsId, rows, handlers, canUnsubscribe }: LiveRowsProps) {
  const { t } = useT('inbox')
  const paths = useWorkspacePaths()
  const { compact } = useSidebarTreeStore((tree) => tree.inboxSettings)
  // `rows.rows` is the complete list and `displayed` is the part to render. The difference between
  // their lengths is the number on the "show more" button.
  const { list, displayed, expanded, setExpanded, limit, openKey } = rows
  const { kept, notifications } = list
  const updates = useMemo(() => updatesWhileSnoozed(notifications), [notifications])
  // Hooks can't be called conditionally, so this one also runs without a kept row, with a fallback
  // for the issue's ID.
  const keptAgents = useIssueAgentState(wsId, kept?.item.issue_id ?? '')
  const texts = useKeptInboxRowText(wsId)
  const keptLine = kept && texts.line(kept, keptAgents)

  // The notes only replace an empty list. Rows that are already there stay visible even if a later
  // load fails. This return must stay below the hooks, which have to run in the same order on each
  // render.
  if (rows.rows.length === 0) {
    if (list.load === 'loading') return null
    if (list.load === 'failed') return <LoadFailedNote busy={list.isFetching} onRetry={list.retry} />
    // Without any notifications, the list counts as empty even if filters are set, because
    // clearing them wouldn't reveal anything.
    if (!list.filtered || notifications.length === 0) return <SectionNote>{t(($) => $.list.empty)}</SectionNote>
    return <NoMatchesNote wsId={wsId} />
  }
  const renderRow = (item: InboxItem) => {
    const key = inboxRowKey(item)
    // At most one row matches. It is also marked as settled, unless its reason is `filtered`.
    const isKept = kept?.key === key
    return (
      <InboxRow
        item={item}
        href={inboxRowHref(paths, item)}
        active={key === openKey}
        compact={compact}
        kept={isKept ? (keptLine ?? undefined) : undefined}
        settled={isKept && kept.reason !== 'filtered'}
        updatesWhileSnoozed={updates.get(key) ?? 0}
        unsubscribable={canUnsubscribe(item)}
        handlers={handlers}
      />
    )
  }
  // A leaving row loses `data-inbox-row`, so code that finds rows by this attribute skips it
  // during its animation. The virtual list calls this through a wrapper that passes only the item,
  // so its rows always have the attribute.
  const markRow = (item: InboxItem, isLeaving = false) => ({
    'data-read': String(item.read || kept?.key === inboxRowKey(item)),
    ...(!isLeaving && { 'data-inbox-row': '' }),
  })
  // The choice depends on the rows to display, not on the total: 39 are animated, 40 are windowed.
  // The button compares the total with the limit instead, so it stays after expanding and can
  // collapse the list again. With 12 rows of which 5 are displayed, it reports 7 as hidden.
  return (
    <>
      {displayed.length >= WINDOWED_FROM ? (
        <VirtualInboxList
          items={displayed}
          compact={compact}
          rowProps={(item) => markRow(item)}
          renderRow={renderRow}
        />
      ) : (
        <PanelList data-sidebar-list={INBOX_LIST}>
          <AnimatedRows as="li" items={displayed} keyOf={inboxRowKey} rowClass={leavingRowClass} rowProps={markRow}>
            {renderRow}
          </AnimatedRows>
        </PanelList>
      )}
      {rows.rows.length > limit && (
        <SectionMoreButton
          expanded={expanded}
          hidden={rows.rows.length - displayed.length}
          onToggle={() => setExpanded(!expanded)}
        />
      )}
    </>
  )
}

/** Returns how many updates each issue received while it was snoozed. */
function updatesWhileSnoozed(notifications: readonly InboxItem[]): ReadonlyMap<string, number> {
  // Counts by row key, so several notifications of one row add up.
  const counts = new Map<string, number>()
  // The start is exclusive and the end inclusive. For a snooze from 09:00 to 12:00, updates at
  // 09:00, 10:30, 12:00 and 12:01 count as 2. The timestamps are compared as strings, which is
  // only chronological if they share one sortable format.
  for (const item of notifications)
    if (item.snoozed_at && item.created_at > item.snoozed_at && item.created_at <= (item.snoozed_until ?? ''))
      counts.set(inboxRowKey(item), (counts.get(inboxRowKey(item)) ?? 0) + 1)
  // Rows without such updates have no entry, so readers need a fallback of 0.
  return counts
}
