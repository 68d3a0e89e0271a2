import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Empty, EmptyActions, EmptyDescription, EmptyMedia, EmptyTitle } from '@quorvel/ui/components/empty.tsx'
import { WindowTitleBarProvider, type WindowTitleBar } from '@quorvel/views/issues/window-title-bar.tsx'
import { DragStrip } from '@quorvel/views/platform/drag-strip.tsx'
import { TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { useRouteError } from 'react-router'
import { knownMessage, normalizeError } from '../routes/route-error.ts'
import { dragsWindow, exemptFromDrag } from '../shell/window-drag.ts'

/**
 * The issue page's header serves as title bar: it moves the window, and leaves room for the window buttons of macOS.
 */
const ISSUE_WINDOW_TITLE_BAR: WindowTitleBar = { className: `${dragsWindow} pl-22`, controlsClassName: exemptFromDrag }

interface IssueWindowFrameProps {
  /** The page renders a header that serves as title bar. */
  pageOwnsTitleBar?: boolean
  children: ReactNode
}

export function IssueWindowFrame({ pageOwnsTitleBar = false, children }: IssueWindowFrameProps) {
  return (
    <div data-dedicated-issue-window="true" className="flex h-dvh flex-col bg-page-canvas [anchor-name:--page]">
      {!pageOwnsTitleBar && <DragStrip />}
      <WindowTitleBarProvider value={pageOwnsTitleBar ? ISSUE_WINDOW_TITLE_BAR : null}>
        <div className="min-h-0 flex-1 overflow-hidden">{children}</div>
      </WindowTitleBarProvider>
    </div>
  )
}

function CloseWindow() {
  const { t } = useT('settings')
  return (
    <Button variant="outline" size="sm" onClick={() => window.desktopAPI?.closeWindow()}>
      {t(($) => $.desktop.errors.close_window)}
    </Button>
  )
}

/** Shown if the workspace was deleted or the user has lost access to it. */
export function IssueWindowUnavailable() {
  const { t } = useT('settings')
  return (
    <IssueWindowFrame>
      <Empty className="h-full pb-12">
        <EmptyMedia tone="warning">
          <TriangleAlert />
        </EmptyMedia>
        <EmptyTitle>{t(($) => $.desktop.errors.issue_unavailable_title)}</EmptyTitle>
        <EmptyDescription>{t(($) => $.desktop.errors.issue_unavailable_description)}</EmptyDescription>
        <EmptyActions>
          <CloseWindow />
        </EmptyActions>
      </Empty>
    </IssueWindowFrame>
  )
}

export function IssueWindowRouteError() {
  const { t } = useT('settings')
  const error = useRouteError()
  const message = error instanceof Error ? knownMessage(normalizeError(error)) : undefined
  return (
    <IssueWindowFrame>
      <Empty role="alert" className="h-full pb-12">
        <EmptyMedia tone="destructive">
          <TriangleAlert />
        </EmptyMedia>
        <EmptyTitle>{t(($) => $.desktop.errors.something_went_wrong)}</EmptyTitle>
        <p className="mt-1 max-w-md truncate text-body text-muted-foreground">
          {message ?? t(($) => $.desktop.errors.unknown_route_error)}
        </p>
        <EmptyActions>
          <Button variant="outline" size="sm" onClick={() => window.location.reload()}>
            {t(($) => $.desktop.errors.reload)}
          </Button>
          <CloseWindow />
        </EmptyActions>
      </Empty>
    </IssueWindowFrame>
  )
}
