/*
 * Builds the page of a single app from two queries: the overview with accounts and agent
 * assignments, and the catalog with the app's name and logo. The overview decides what can be
 * shown, since the sections and the side panel wait for it. The catalog only adds details, and the
 * slug stands in for a missing name. An unavailable integration or a failed overview replaces the
 * content but keeps the same page header.
 */
import type { AppsOverview } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useComposioAvailable } from '@quorvel/core/connected-apps/availability.ts'
import { appCatalogOptions, appsOverviewOptions } from '@quorvel/core/connected-apps/queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { Plug } from 'lucide-react'
import { LoadFailed, CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPage, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { ObjectPanelSection } from '../../layout/object-page/object-panel.tsx'
import { ObjectSection, ObjectSectionCard } from '../../layout/object-page/object-section.tsx'
import { useAccountDialogs } from '../accounts/account-dialogs.tsx'
import { AccountRow } from '../accounts/account-row.tsx'
import { ComposioToolkitLogo } from '../composio-toolkit-logo.tsx'
import { ActionClasses } from '../connect/connect-app-dialog.tsx'
import { useAppConnectReturn } from '../connect/connect-return.ts'
import { useAppCategoryLabel } from '../directory/categories.ts'
import { AppActivityCard } from './app-activity-card.tsx'
import { AppAgentsCard } from './app-agents-card.tsx'

/** Storage key for the widths of the page's body and panel. */
const LAYOUT_ID = 'quorvel_app_detail_layout'

/** Shows one connected app: its two accounts, the agents that use it, and their recent calls. */
export function AppDetailPage({ toolkitSlug: slug }: { toolkitSlug: string }) {
  const { t } = useT('settings')
  const { t: ofLayout } = useT('layout')
  const paths = useWorkspacePaths()
  const ws = useWorkspaceId()
  const isAvailable = useComposioAvailable()
  // Neither query is sent while the integration is unavailable or there is no workspace id to ask
  // for.
  const enabled = isAvailable && ws !== ''
  const overviewQuery = useQuery({ ...appsOverviewOptions(ws), enabled })
  const catalogQuery = useQuery({ ...appCatalogOptions(ws), enabled })
  const category = useAppCategoryLabel()
  // Has to stay above the early returns below, as React requires the same hooks to run in each
  // render.
  useAppConnectReturn()

  const overview = overviewQuery.data
  const entry = catalogQuery.data?.apps.find((app) => app.slug === slug)
  // `||` also replaces an empty name. An app with the slug "my-app" and no catalog entry is
  // therefore titled "my-app".
  const name = entry?.name || slug
  // Once either query has data, the header shows the best name at hand, even if that is the slug.
  // Before that it shows a placeholder, so that the slug doesn't flash up first.
  const isNamed = overview !== undefined || catalogQuery.data !== undefined
  // Shared by all variants of the page below. The `!isAvailable` check matters because the queries
  // are disabled in that case, and a placeholder could stay forever.
  const page = {
    type: 'app',
    segments: [{ href: paths.apps(), label: ofLayout(($) => $.nav.apps) }],
    leaf: isNamed || !isAvailable ? name : <Skeleton className="h-3 w-24" />,
  }
  if (!isAvailable)
    return (
      <ObjectPage {...page}>
        <CollectionPageState className="h-full" icon={Plug} title={t(($) => $.connected_apps.hub.unavailable)} />
      </ObjectPage>
    )
  // Applies only when there is no overview at all. If a later refetch fails, the data already
  // loaded stays on screen. A failed catalog query doesn't lead here, because the page can do
  // without an entry.
  if (overviewQuery.isError && !overview)
    return (
      <ObjectPage {...page}>
        <LoadFailed
          className="h-full"
          title={t(($) => $.connected_apps.load_failed)}
          retryLabel={t(($) => $.connected_apps.hub.retry)}
          onRetry={() => void overviewQuery.refetch()}
        />
      </ObjectPage>
    )
  // The logo and title are outside the condition, so they already appear while the overview is
  // loading.
  const body = (
    <ObjectPageColumn>
      <ObjectIdentity
        media={<ComposioToolkitLogo slug={slug} name={name} fallbackLogo={entry?.logo} className="size-12" />}
        title={name}
        description={category.entry(entry)}
      />
      {overview ? (
        <>
          <AppAccountsSection slug={slug} name={name} logo={entry?.logo} overview={overview} />
          <AppAgentsCard slug={slug} name={name} entry={entry} overview={overview} />
          <AppActivityCard slug={slug} name={name} canManage={overview.can_manage} />
        </>
      ) : (
        <p className="text-muted-foreground">{t(($) => $.connected_apps.loading)}</p>
      )}
    </ObjectPageColumn>
  )
  // The panel and its stored widths come into play only with an overview, so the loading state
  // uses a plain page without a panel.
  return overview ? (
    <ObjectPage {...page} layoutId={LAYOUT_ID} panel={<AppCapabilitiesCard />}>
      {body}
    </ObjectPage>
  ) : (
    <ObjectPage {...page}>{body}</ObjectPage>
  )
}

interface AppAccountsSectionProps {
  slug: string
  name: string
  logo: string | undefined
  overview: AppsOverview
}

function AppAccountsSection({ slug, name, logo, overview }: AppAccountsSectionProps) {
  const { t } = useT('settings')
  const workspace = useCurrentWorkspace()?.name ?? t(($) => $.page.workspace_fallback)
  // The handlers open dialogs that this section has to render itself, which is why `dialogs`
  // appears once at its end, for both rows.
  const { handlersFor, dialogs } = useAccountDialogs()
  // Everything the two rows have in common. Just the scope and the texts differ, so both rows act
  // on the same app through the same handlers.
  const shared = {
    slug,
    name,
    logo,
    overview,
    on: handlersFor({ slug, name, logo }),
    className: 'border-surface-border',
  }
  return (
    <ObjectSection title={t(($) => $.connected_apps.app_page.accounts_title)}>
      <p className="mb-3 text-caption text-pretty text-muted-foreground">
        {t(($) => $.connected_apps.app_page.accounts_description, { app: name, workspace })}
      </p>
      <ObjectSectionCard>
        <AccountRow
          {...shared}
          scope="team"
          title={t(($) => $.connected_apps.owner.team)}
          subtitle={t(($) => $.connected_apps.app_page.team_account_hint, { workspace })}
        />
        <AccountRow
          {...shared}
          scope="personal"
          title={t(($) => $.connected_apps.owner.personal)}
          subtitle={t(($) => $.connected_apps.app_page.your_account_hint)}
        />
      </ObjectSectionCard>
      {dialogs}
    </ObjectSection>
  )
}

/**
 * Takes no props, as its content doesn't depend on the app.
 */
function AppCapabilitiesCard() {
  const { t } = useT('settings')
  return (
    <ObjectPanelSection title={t(($) => $.connected_apps.app_page.capabilities_title)}>
      <ActionClasses />
      <p className="pt-2 text-caption text-pretty text-muted-foreground">
        {t(($) => $.connected_apps.app_page.capabilities_note)}
      </p>
    </ObjectPanelSection>
  )
}
