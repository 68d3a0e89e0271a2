/*
 * Shows what a tab displays when its route can't be rendered. The router mounts
 * `DesktopRouteErrorPage` as the error element of the root route, and this chooses between a page
 * for unknown paths and one for thrown errors. Both offer ways out that act on the active tab
 * through the tab store, such as closing it or going to the issues page.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { workspaceScoped } from '@quorvel/core/paths/workspace-paths.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Empty, EmptyActions, EmptyDescription, EmptyMedia, EmptyTitle } from '@quorvel/ui/components/empty.tsx'
import { useModalStore } from '@quorvel/views/modals/modal-store.ts'
import { Compass, RotateCw, Send, TriangleAlert, X } from 'lucide-react'
import { useMemo } from 'react'
import { isRouteErrorResponse, useLocation, useRouteError } from 'react-router'
import { useReportRenderedRoute } from '../shell/rendered-route-store.ts'
import { getActiveTab, useTabStore } from '../tabs/store/tab-store.ts'
import { DocumentTitleSync } from './document-title-sync.ts'
import { createRouteErrorFeedbackContext, knownMessage, normalizeError } from './route-error.ts'

/** Returns the path of the issues page as a fallback, or undefined if that is the page that failed. */
function useRecoveryRoute(): string | undefined {
  const slug = useTabStore((state) => state.activeWorkspaceSlug)
  const url = useTabStore((state) => getActiveTab(state)?.url ?? '')
  // Without an active workspace there is no issues page to go to, and the result is undefined in
  // either branch below.
  const issues = slug === null ? undefined : workspaceScoped(slug).issues()
  // Only the pathname is compared, so an issues page that failed with a query in its URL also
  // counts as the failed page. If a project page failed in the same workspace, the issues path is
  // returned.
  return splitTabUrl(url).pathname === issues ? undefined : issues
}

/**
 * Renders nothing if there is no fallback, because a button leading back to the failed page would
 * only show the error again. The navigation asks for `replace`, so that the failed URL is not kept
 * as a separate step.
 */
function GoToIssues() {
  const { t } = useT('settings')
  const route = useRecoveryRoute()
  if (route === undefined) return null
  return (
    <Button
      variant="outline"
      size="sm"
      onClick={() => useTabStore.getState().navigateActiveSession(route, { replace: true })}
    >
      {t(($) => $.desktop.errors.go_to_issues)}
    </Button>
  )
}

/**
 * Reads the store at the time of the click, so it closes the tab that is active then. It needs no
 * subscription and can be shared by both pages.
 */
const closeTab = () => useTabStore.getState().closeActiveTab()

/** Shown for a URL that matches no route. */
export function DesktopNotFoundPage() {
  const { t } = useT('settings')
  // The path is shown as the router received it, so the user can spot a mistyped or outdated
  // address.
  const { pathname } = useLocation()
  return (
    <Empty role="alert" className="h-full">
      <EmptyMedia>
        <Compass />
      </EmptyMedia>
      <EmptyTitle>{t(($) => $.desktop.errors.not_found_title)}</EmptyTitle>
      <EmptyDescription>{t(($) => $.desktop.errors.not_found_description)}</EmptyDescription>
      <p className="mt-3 max-w-md truncate font-mono text-caption text-muted-foreground">{pathname}</p>
      <EmptyActions>
        <GoToIssues />
        <Button size="sm" onClick={closeTab}>
          <X />
          {t(($) => $.desktop.errors.close_tab)}
        </Button>
      </EmptyActions>
    </Empty>
  )
}

/** Shown in place of a page that threw an error. The rest of the window keeps working. */
export function DesktopUnexpectedErrorPage({ error }: { error: unknown }) {
  const { t } = useT('settings')
  // Built once per error, so re-rendering doesn't rebuild the context. It is handed to the
  // feedback dialog only when the user chooses to report the error.
  const context = useMemo(() => createRouteErrorFeedbackContext(error, 'route-errorElement'), [error])
  // If `knownMessage` yields nothing for the normalized error, a translated general text takes the
  // place of the message.
  return (
    <Empty role="alert" className="h-full">
      <EmptyMedia tone="destructive">
        <TriangleAlert />
      </EmptyMedia>
      <EmptyTitle>{t(($) => $.desktop.errors.tab_error_title)}</EmptyTitle>
      <EmptyDescription>{t(($) => $.desktop.errors.tab_error_description)}</EmptyDescription>
      <p className="mt-3 max-w-md truncate font-mono text-caption text-muted-foreground">
        {knownMessage(normalizeError(error)) ?? t(($) => $.desktop.errors.unknown_route_error)}
      </p>
      <EmptyActions>
        <Button variant="outline" size="sm" onClick={() => useTabStore.getState().reloadActiveTab()}>
          <RotateCw />
          {t(($) => $.desktop.errors.reload_tab)}
        </Button>
        <GoToIssues />
        <Button variant="outline" size="sm" onClick={closeTab}>
          <X />
          {t(($) => $.desktop.errors.close_tab)}
        </Button>
        <Button size="sm" onClick={() => useModalStore.getState().open('feedback', { kind: 'bug', context })}>
          <Send />
          {t(($) => $.desktop.errors.report_error)}
        </Button>
      </EmptyActions>
    </Empty>
  )
}

/**
 * Because it is attached to the "/" route, it handles errors from the layouts as well as from the
 * pages below them, and replaces `PageShell` while it is shown.
 */
export function DesktopRouteErrorPage() {
  const error = useRouteError()
  const { pathname, search } = useLocation()
  // This page replaces the layout that normally sets the rendered path and the window's title.
  useReportRenderedRoute(pathname, search)
  // React Router reports an unmatched URL as an error response with status 404. An ordinary
  // exception from a page, or a response with another status, leads to the unexpected error page.
  const isUnknownPath = isRouteErrorResponse(error) && error.status === 404
  return (
    <>
      <DocumentTitleSync />
      {isUnknownPath ? <DesktopNotFoundPage /> : <DesktopUnexpectedErrorPage error={error} />}
    </>
  )
}
