/*
 * Renders the panel around the issue's detail view. The outer element stays mounted when another
 * issue is opened, so it doesn't slide in again, while the detail view is keyed by the id and
 * starts afresh. An error in the detail view is caught inside the panel, and opening another issue
 * resets it. The keys and scrolling of `IssuePeekFollow` are active only until the panel starts to
 * leave.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ErrorBoundary } from '@quorvel/ui/components/error-boundary.tsx'
import { useState } from 'react'
import { WindowTitleBarProvider } from '../window-title-bar.tsx'
import { IssuePeekFollow } from './issue-peek-follow.tsx'
import { IssuePeekNav, IssuePeekTrailingActions } from './peek-header-controls.tsx'

// Loaded on first use, because with its editor it is as large as the rest of the startup code.
const IssueDetail = lazyComponent(async () => ({
  default: (await import('../detail/issue-detail.tsx')).IssueDetail,
}))

interface IssuePeekPanelProps {
  issueId: string
  /** Whether the panel is fading out. It is then inert. */
  isLeaving?: boolean
  /**
   * Called with the id that this panel rendered, which the host compares with the issue that is
   * open by then.
   */
  onDelete: (issueId: string) => void
}

/** The side peek: a panel with one issue over the right edge of the page. */
export function IssuePeekPanel({ issueId, isLeaving = false, onDelete }: IssuePeekPanelProps) {
  const { t } = useT('issues')
  // State instead of a ref, because `IssuePeekFollow` needs the element. Setting it causes a
  // second render, in which that component mounts.
  const [panel, setPanel] = useState<HTMLElement | null>(null)
  // Used in the header of the detail view and in the error fallback, so the peek can still be
  // closed with a button if the detail view fails.
  const trailingActions = <IssuePeekTrailingActions issueId={issueId} />
  return (
    <aside
      ref={setPanel}
      aria-label={t(($) => $.peek.panel_label)}
      data-issue-peek={issueId}
      inert={isLeaving}
      className={cn(
        'absolute inset-y-2 right-2 z-30 flex w-[min(var(--issue-peek-width),calc(100%-1rem))] flex-col overflow-hidden',
        'rounded-lg border border-surface-border bg-surface-raised shadow-floating [-webkit-app-region:no-drag]',
        'transition-[opacity,translate] duration-200 ease-out starting:translate-x-4 starting:opacity-0 motion-reduce:translate-x-0',
        isLeaving && 'pointer-events-none translate-x-2 opacity-0 duration-150 ease-in',
      )}
    >
      {panel && !isLeaving && <IssuePeekFollow issueId={issueId} panel={panel} />}
      <ErrorBoundary
        resetKeys={[issueId]}
        fallback={(error) => (
          <>
            <div className="flex h-12 flex-none items-center justify-end px-2">{trailingActions}</div>
            <p role="alert" className="m-auto px-6 text-center text-body wrap-anywhere text-muted-foreground">
              {messageOf(error)}
            </p>
          </>
        )}
      >
        <WindowTitleBarProvider value={null}>
          <IssueDetail
            key={issueId}
            issueId={issueId}
            variant="peek"
            defaultSidebarOpen={false}
            leadingAction={<IssuePeekNav />}
            trailingActions={trailingActions}
            onDelete={() => onDelete(issueId)}
          />
        </WindowTitleBarProvider>
      </ErrorBoundary>
    </aside>
  )
}
