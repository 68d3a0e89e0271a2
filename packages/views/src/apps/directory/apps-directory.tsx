/*
 * Renders the directory of apps with a navigation column, a search field and a scrolling content
 * area. The URL holds the view and the category, so the navigation consists of plain links, while
 * the search text is local state. `AppsDirectory` loads the data once and spreads it, together
 * with the address, into both the navigation and the content. The content filters the apps by
 * search and category and hands them to a grid that grows as the user scrolls. Connecting an
 * account goes through the account dialogs, whereas requesting a team app and withdrawing a
 * request are sent directly.
 */
import type { AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import type { DirectoryApp } from '@quorvel/core/connected-apps/app-directory.ts'
import { useDismissTeamAppRequests, useRequestTeamApp } from '@quorvel/core/connected-apps/mutations.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { CircleUser, LayoutGrid, Plug, type LucideIcon } from 'lucide-react'
import { useDeferredValue, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { CollectionPageHeader } from '../../layout/collection-list/collection-page-header.tsx'
import { LoadFailed } from '../../layout/collection-list/collection-page-state.tsx'
import { CollectionSearch } from '../../layout/collection-list/collection-search.tsx'
import { PANEL_ROW_CLASS, panelRowAnchor, panelRowStateClass } from '../../layout/list-column/panel-row.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useAccountDialogs } from '../accounts/account-dialogs.tsx'
import { useAccountRows } from '../accounts/account-rows.ts'
import { AccountsList } from '../accounts/accounts-list.tsx'
import { useAppConnectReturn } from '../connect/connect-return.ts'
import { CatalogFailed } from './app-card.tsx'
import { AppGrid, AppGridSkeleton } from './app-grid.tsx'
import { useAppCategoryLabel } from './categories.ts'
import { DirectoryCard, type DirectoryHandlers } from './directory-card.tsx'
import { useAppDirectory } from './use-app-directory.ts'

/** Values of the query parameter `tab`. The default is "in_use". */
const VIEWS = ['in_use', 'catalog', 'accounts'] as const
/**
 * Derived from the list, so a new view is added in `VIEWS` alone and the type follows.
 */
type View = (typeof VIEWS)[number]

/**
 * A missing or unknown value falls back to "in_use", so `?tab=foo` opens the default view instead
 * of failing.
 */
const viewOf = (tab: string | null): View => VIEWS.find((view) => view === tab) ?? 'in_use'

/**
 * Reads the view and category from the URL and builds links to other ones. Nothing is stored here,
 * so the browser's back button and shared links work.
 */
function useDirectoryAddress() {
  const { pathname, searchParams } = useNavigation()
  const viewHref = (view: View, category?: string): string => {
    // Works on a copy, which leaves the current parameters untouched and carries unrelated ones
    // over into the link.
    const params = new URLSearchParams(searchParams)
    // The default view is written as no parameter at all, so it has a single address.
    if (view === 'in_use') params.delete('tab')
    else params.set('tab', view)
    // Leaving out the category removes it. From `?tab=catalog&category=x`, `viewHref('accounts')`
    // gives `?tab=accounts`.
    if (category) params.set('category', category)
    else params.delete('category')
    // Avoids a bare "?" at the end of the path when no parameters are left.
    return params.size > 0 ? `${pathname}?${params}` : pathname
  }
  return { view: viewOf(searchParams.get('tab')), category: searchParams.get('category') ?? undefined, viewHref }
}

/**
 * Used for both the scroll ref and the `data-tab-scroll-root` attribute of the same element, so
 * the two have to stay equal.
 */
const APPS_SCROLL_KEY = 'apps'

export function AppsDirectory() {
  const { t } = useT('settings')
  const { t: ofLayout } = useT('layout')
  const data = useAppDirectory()
  const { overviewQuery, overview } = data
  const address = useDirectoryAddress()
  // Kept here because the field sits in the header while the filtering happens in
  // `DirectoryContent`.
  const [search, setSearch] = useState('')
  const restoreScroll = useRestoredScrollRef(APPS_SCROLL_KEY)
  useAppConnectReturn()
  return (
    <div className="flex h-full flex-col">
      <CollectionPageHeader
        icon={Plug}
        title={ofLayout(($) => $.nav.apps)}
        tools={<CollectionSearch label={t(($) => $.connected_apps.hub.search)} value={search} onChange={setSearch} />}
      />
      {overviewQuery.isError && !overview ? (
        <LoadFailed
          className="flex-1"
          title={t(($) => $.connected_apps.load_failed)}
          retryLabel={t(($) => $.connected_apps.hub.retry)}
          onRetry={() => void overviewQuery.refetch()}
        />
      ) : (
        <div className="@container flex min-h-0 flex-1 flex-col">
          <div className="flex min-h-0 flex-1 flex-col @2xl:flex-row">
            <DirectoryNavigation {...data} {...address} />
            <div
              ref={restoreScroll}
              data-tab-scroll-root={APPS_SCROLL_KEY}
              className="min-h-0 min-w-0 flex-1 overflow-y-auto px-6 pt-5 pb-16"
            >
              <DirectoryContent {...data} {...address} search={search} />
            </div>
          </div>
        </div>
      )}
    </div>
  )
}

/**
 * The combined props that both halves of the page receive by spreading, so a field added to either
 * hook reaches them without further changes.
 */
type DirectoryData = ReturnType<typeof useAppDirectory> & ReturnType<typeof useDirectoryAddress>

function DirectoryNavigation({
  catalogQuery,
  categories,
  current,
  directory,
  view,
  category,
  viewHref,
}: DirectoryData) {
  const { t } = useT('settings')
  const labels = useAppCategoryLabel()
  // An entry is active only without a category. With a category chosen in the catalog, the group's
  // own entry is highlighted and "all apps" isn't. The links also drop the category, so "all apps"
  // clears the filter.
  const entry = (of: View, icon: LucideIcon, label: string, count?: number) => (
    <NavEntry
      href={viewHref(of)}
      icon={icon}
      label={label}
      count={count}
      isActive={view === of && category === undefined}
    />
  )
  // Counts stay undefined until their data has loaded, so the navigation doesn't show a misleading
  // 0 in the meantime.
  return (
    <nav
      aria-label={t(($) => $.connected_apps.hub.navigation)}
      className={cn(
        'flex flex-none gap-1 overflow-x-auto border-b border-border px-4 py-2',
        '@2xl:w-56 @2xl:flex-col @2xl:gap-px @2xl:overflow-x-hidden @2xl:overflow-y-auto @2xl:border-r @2xl:border-b-0 @2xl:px-2 @2xl:py-3',
      )}
    >
      {entry(
        'in_use',
        Plug,
        t(($) => $.connected_apps.hub.in_use),
        directory && current.length,
      )}
      {entry(
        'accounts',
        CircleUser,
        t(($) => $.connected_apps.hub.accounts),
      )}
      {entry(
        'catalog',
        LayoutGrid,
        t(($) => $.connected_apps.hub.all_apps),
        catalogQuery.data?.apps.length,
      )}
      <h2 className="hidden px-3 pt-4 pb-1 text-caption font-medium text-muted-foreground @2xl:block">
        {t(($) => $.connected_apps.hub.categories_title)}
      </h2>
      {catalogQuery.isPending ? (
        <NavSkeleton rows={8} />
      ) : (
        categories.groups.map((group) => (
          <NavEntry
            key={group.key}
            href={viewHref('catalog', group.key)}
            label={labels.group(group)}
            count={group.slugs.length}
            isActive={view === 'catalog' && category === group.key}
          />
        ))
      )}
    </nav>
  )
}

interface NavEntryProps {
  href: string
  icon?: LucideIcon
  label: string
  /**
   * Undefined hides the number, but 0 is shown.
   */
  count?: number | undefined
  isActive: boolean
}

const NavEntry = ({ href, icon: Icon, label, count, isActive }: NavEntryProps) => (
  <AppLink
    href={href}
    aria-current={isActive ? 'page' : undefined}
    {...panelRowAnchor(isActive)}
    className={cn(PANEL_ROW_CLASS, 'w-auto flex-none @2xl:w-full', panelRowStateClass(isActive))}
  >
    {Icon && <Icon size={16} aria-hidden />}
    <span className="min-w-0 flex-1 truncate">{label}</span>
    {count !== undefined && <span className="text-caption text-faint-foreground tabular-nums">{count}</span>}
  </AppLink>
)

/**
 * The widths vary so that the rows look like real labels, but they depend only on the index and
 * don't jump between renders. Index 0 gives 55%, index 1 gives 55 + 37 % 35 = 57%, and the result
 * can't exceed 89%. The rows are hidden in the narrow layout.
 */
const NavSkeleton = ({ rows }: { rows: number }) =>
  Array.from({ length: rows }, (_, index) => (
    <div
      key={index}
      aria-hidden
      className="hidden min-h-(--nav-item-height,2rem) flex-none items-center justify-between px-3 @2xl:flex"
    >
      <Skeleton className="h-3 flex-1" style={{ maxWidth: `${55 + ((37 * index) % 35)}%` }} />
      <Skeleton className="h-3 w-4" />
    </div>
  ))

/**
 * Both the number of cards at the start and the number added each time: 60, 120, 180 and so on.
 */
const SLICE = 60

function DirectoryContent(props: DirectoryData & { search: string }) {
  const { t } = useT('settings')
  const { overview, catalog, directory, catalogQuery, categories, searchTexts, current, view, category } = props
  const labels = useAppCategoryLabel()
  // The search text is deferred, so that typing stays fast while the cards rerender.
  const search = useDeferredValue(props.search.trim().toLocaleLowerCase())
  // This hook and the next one must run before the early returns, even though the rows are needed
  // only by the accounts view.
  const rows = useAccountRows(overview, catalog)
  const { handlers, dialogs } = useDirectoryHandlers()
  if (!overview || !directory) return <AppGridSkeleton count={6} />
  // `search` is already in lower case, so only the text has to be converted here. An empty search
  // matches each text.
  if (view === 'accounts')
    return (
      <div className="mx-auto max-w-180">
        <AccountsList overview={overview} rows={rows} matches={(text) => text.toLocaleLowerCase().includes(search)} />
      </div>
    )

  // Compares with the prepared search text of the app. An app without such a text is hidden as
  // soon as something is typed, because `undefined === true` is false.
  const isFound = ({ slug }: DirectoryApp) => search === '' || searchTexts.get(slug)?.includes(search) === true
  const hasCatalog = catalogQuery.data !== undefined
  // Used only where `hasCatalog` is false. Catalog data that is already loaded therefore stays
  // visible when a refetch fails.
  const catalogState = catalogQuery.isError ? (
    <CatalogFailed onRetry={() => void catalogQuery.refetch()} />
  ) : (
    <AppGridSkeleton count={12} />
  )
  // The key contains the list's name and the search text, so a change to either mounts a new grid.
  // After scrolling to 180 cards, a new search starts again at 60. Names appear as pending only
  // while the catalog could still supply the missing entry.
  const gridOf = (name: string, apps: readonly DirectoryApp[], emptyText: string, detail?: 'connect') => (
    <PagedGrid
      key={`${name} ${search}`}
      apps={apps}
      emptyText={emptyText}
      render={(app) => (
        <DirectoryCard
          key={app.slug}
          app={app}
          handlers={handlers}
          detail={detail}
          namePending={!app.entry && catalogQuery.isPending}
        />
      )}
    />
  )
  const noMatch = t(($) => $.connected_apps.hub.no_match)

  if (view === 'catalog') {
    // A category that isn't among the groups leaves `group` undefined, so an outdated link shows
    // all apps under the general title instead of an empty list.
    const group = category ? categories.groups.find(({ key }) => key === category) : undefined
    const apps = directory.all.filter(
      (app) => isFound(app) && (!group || categories.categoryOf.get(app.slug) === group.key),
    )
    // The category is part of the grid's name, so switching categories also resets the paging.
    // Cards get the "connect" detail only inside a known category.
    return (
      <>
        <Section title={group ? labels.group(group) : t(($) => $.connected_apps.hub.all_apps)}>
          {hasCatalog ? gridOf(`catalog ${category}`, apps, noMatch, group && 'connect') : catalogState}
        </Section>
        {dialogs}
      </>
    )
  }
  // Keeps search results from appearing twice, once in each section. A set makes the check cheap
  // for each app of the catalog.
  const isCurrent = new Set(current.map(({ slug }) => slug))
  // While the user is searching, apps from the whole catalog are included, because people don't know whether an app is
  // already in use.
  const more =
    search === '' ? directory.popular : directory.all.filter((app) => !isCurrent.has(app.slug) && isFound(app))
  // The first section doesn't wait for the catalog, so the apps in use remain reachable while it
  // loads or after it failed.
  return (
    <>
      <Section title={t(($) => $.connected_apps.hub.in_use)}>
        {gridOf(
          'in_use',
          current.filter(isFound),
          search === '' ? t(($) => $.connected_apps.hub.in_use_empty) : noMatch,
        )}
      </Section>
      <Section
        title={search === '' ? t(($) => $.connected_apps.hub.popular) : t(($) => $.connected_apps.hub.more_apps)}
      >
        {hasCatalog ? gridOf('more', more, noMatch) : catalogState}
      </Section>
      {dialogs}
    </>
  )
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="not-first:mt-8">
    <h2 className="mb-3 text-title-sm">{title}</h2>
    {children}
  </section>
)

/**
 * Leaves out `limit` and `onShowMore`, which `PagedGrid` supplies itself.
 */
type PagedGridProps = Pick<Parameters<typeof AppGrid>[0], 'apps' | 'emptyText' | 'render'>

/** Renders more apps as the list is scrolled. Use the search and filters as its `key`, so that new results start at the top. */
function PagedGrid(props: PagedGridProps) {
  const [limit, setLimit] = useState(SLICE)
  // Adds to the limit of this render, so two calls from the same render still add just one slice.
  return <AppGrid {...props} limit={limit} onShowMore={() => setLimit(limit + SLICE)} />
}

function useDirectoryHandlers(): { handlers: DirectoryHandlers; dialogs: ReactNode } {
  const { t } = useT('settings')
  const report = useReportedChange()
  const { handlersFor, dialogs } = useAccountDialogs()
  // The slug of the app whose request or withdrawal is being sent, or undefined when none is. It
  // is passed to the cards along with the handlers.
  const [asking, setAsking] = useState<string>()
  const ask = useRequestTeamApp()
  const dismiss = useDismissTeamAppRequests()
  // Expects work that the caller has already started and only follows its result. The success
  // message appears only if `report` returns a truthy result, while `asking` is cleared after
  // either result.
  const settle = async ({ slug }: DirectoryApp, work: Promise<unknown>, success: string) => {
    setAsking(slug)
    const isDone = await report(
      () => work,
      t(($) => $.connected_apps.toast_failed),
    )
    if (isDone) toast.success(success)
    setAsking(undefined)
  }
  return {
    dialogs,
    handlers: {
      asking,
      // Connecting doesn't go through `settle`, so it neither sets `asking` nor shows a success
      // message here.
      onConnect: ({ slug, name, entry }: DirectoryApp, scope: AppScope) =>
        handlersFor({ slug, name, logo: entry?.logo }).connect(scope),
      onAsk: (app) =>
        void settle(
          app,
          ask.mutateAsync({ slug: app.slug }),
          t(($) => $.connected_apps.hub.toast_requested, { app: app.name }),
        ),
      onWithdraw: (app) =>
        void settle(
          app,
          dismiss.mutateAsync(app.slug),
          t(($) => $.connected_apps.account_row.toast_withdrawn),
        ),
    },
  }
}
