/*
 * Joins the open inbox notification to the detail view of its issue. The notification and the
 * selected tab decide which bar the issue view shows: a restore bar for an archived notification,
 * the regular inbox bar otherwise. Props from useIssueLanding are spread into the issue view. A
 * new issueId both resets the error boundary and remounts the issue view through its key, so
 * neither an earlier error nor local state carries over to the next issue.
 */
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { ErrorBoundary } from '@quorvel/ui/components/error-boundary.tsx'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { IssueDetail } from '../../issues/detail/issue-detail.tsx'
import { IssuePeekHost } from '../../issues/peek/issue-peek-host.tsx'
import { CollapsedNavTrigger } from '../../layout/app-shell/collapsed-nav-trigger.tsx'
import { InboxSettledMoreMenu } from '../bar/inbox-more-menu.tsx'
import { InboxArchivedBar, IssueInboxBar } from '../bar/issue-inbox-bar.tsx'
import { useInboxTabNames } from '../tabs/inbox-tabs.tsx'
import type { InboxPageState } from './use-inbox-page.ts'
import { useIssueLanding } from './use-issue-landing.ts'

/** The storage key for the width of the sidebar. Separate from that of the issue's own page, because there is less space here. */
const LAYOUT_ID = 'quorvel_inbox_issue_detail_layout'

interface InboxIssueDetailProps {
  page: InboxPageState
  issueId: string
}

/** The issue of the open notification, with the notification's action bar. */
export function InboxIssueDetail({ page, issueId }: InboxIssueDetailProps) {
  const { tab, list, detailItem, hasList, archive, isMovingOn, open } = page
  const tabName = useInboxTabNames()[tab]
  const landing = useIssueLanding(issueId, detailItem, tab === 'inbox' && list.isFetching)
  const requestId = detailItem?.details?.['request_id']
  // Only a notification whose type starts with app_ and whose request_id is a string gives an id
  // to highlight. A request_id of 7, or an issue open without a notification, yields undefined.
  const isAppRequest = detailItem?.type.startsWith('app_') && typeof requestId === 'string'
  return (
    <ErrorBoundary
      resetKeys={[issueId]}
      {...(hasList && {
        // This fallback is passed only when hasList is set. Spreading false adds no prop, so
        // otherwise the boundary falls back on its own behaviour.
        fallback: (error: unknown) => (
          <>
            <PageHeader leading={<CollapsedNavTrigger />}>
              <h1 className="text-title-sm">{tabName}</h1>
            </PageHeader>
            <p role="alert" className="p-6 text-center text-body wrap-anywhere text-muted-foreground">
              {messageOf(error)}
            </p>
          </>
        ),
      })}
    >
      <IssuePeekHost>
        <IssueDetail
          key={issueId}
          issueId={issueId}
          defaultSidebarOpen={false}
          layoutId={LAYOUT_ID}
          {...landing}
          highlightAppRequestId={isAppRequest ? requestId : undefined}
          readsInbox={false}
          leadingAction={<CollapsedNavTrigger />}
          onDelete={() => open(null)}
          inbox={{
            item: tab === 'inbox' ? detailItem : undefined,
            archivedItemId: tab === 'archived' ? detailItem?.id : undefined,
            // The restore bar needs the notification itself, because restoring takes the whole
            // item. While detailItem is undefined in the archive, the regular issue bar is shown
            // instead.
            bar: (issueActions) =>
              tab === 'archived' && detailItem ? (
                <InboxArchivedBar
                  onRestore={() => archive.restoreArchivedItem(detailItem)}
                  more={<InboxSettledMoreMenu issueId={issueId} />}
                />
              ) : (
                <IssueInboxBar
                  issueId={issueId}
                  issueActions={issueActions}
                  movingOn={isMovingOn}
                  isSnoozedView={tab === 'snoozed'}
                />
              ),
          }}
        />
      </IssuePeekHost>
    </ErrorBoundary>
  )
}
