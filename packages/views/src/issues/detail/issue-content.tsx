import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useEffect, useState } from 'react'
import { useRestoredScrollOffset, useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { InboxIssueActions } from '../../inbox/bar/inbox-issue-actions.tsx'
import { IssueDuplicateBanner } from '../relations/issue-duplicate-banner.tsx'
import { LocalDirectoryHint } from '../timeline/local-directory-hint.tsx'
import { SourceContextBadge } from '../timeline/source-context/source-context-badge.tsx'
import { IssueTimeline } from '../timeline/issue-timeline.tsx'
import { useOpensAtHighlight } from '../timeline/position/highlight-request.ts'
import { useStoredTimelineAnchor } from '../timeline/position/timeline-anchor.ts'
import {
  savedScrollPosition,
  useIssueDetailScrollRestore,
} from '../timeline/position/use-issue-detail-scroll-restore.ts'
import { IssueDescription } from './issue-description.tsx'
import type { IssuePageProps } from './issue-page.tsx'
import { IssuePropertyPills } from './issue-property-pills.tsx'
import { IssueReactions } from './issue-reactions.tsx'
import { IssueTitle } from './issue-title.tsx'
import { TextSkeleton } from './load-frames.tsx'
import { issueColumn, issuePageTitle, issuePeekTitle } from './page-styles.ts'
import { SubIssues } from './sub-issues/sub-issues.tsx'
import { useDescriptionAnnotations } from './use-description-annotations.ts'
import { useMarkDuplicate } from './use-mark-duplicate.ts'
import { useMinimapPlace } from './use-minimap-place.ts'
import { useUpdateIssueFields } from './use-update-issue-fields.ts'

const SCROLL_KEY = 'issue'

interface IssueContentProps extends IssuePageProps {
  /** The page has gone to the comment that it was opened for, or can't. */
  onLandingEnd: () => void
}

/** What is read from top to bottom: the issue's text, its parts, and what has happened. */
export function IssueContent(props: IssueContentProps) {
  const { issue, isWhole, variant, inbox, onLandingEnd } = props
  const update = useUpdateIssueFields(issue)
  const isPeek = variant === 'peek'
  const { scroller, attach, wasScrolled } = useReadingPlace(props)
  // The issue itself is seen first, unless the reader was further down; what has happened to it can be long.
  const showsRest = useIsPainted(wasScrolled)
  // The keys that scroll go to what has the focus, and that went with the page before.
  useEffect(() => {
    if (!isPeek && document.activeElement === document.body) scroller?.focus({ preventScroll: true })
  }, [scroller, isPeek])
  const minimap = useMinimapPlace(issue)
  const notes = useDescriptionAnnotations(issue)
  const assignedAgent = useAssignedAgent(issue)
  const isGuest = useIsGuest(useWorkspaceId())
  const markDuplicate = useMarkDuplicate(issue)
  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={attach}
        tabIndex={-1}
        data-tab-scroll-root={isPeek ? 'issue-peek' : SCROLL_KEY}
        className="issue-scroller flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain outline-none [scrollbar-gutter:stable] [&>*]:shrink-0"
      >
        <div className={issueColumn}>
          <IssueDuplicateBanner issue={issue} onUnmark={() => update({ duplicate_of_issue_id: null })} />
          <IssueTitle issue={issue} update={update} className={isPeek ? issuePeekTitle : issuePageTitle} />
          {issue.source_context && <SourceContextBadge context={issue.source_context} />}
          {isPeek && <IssuePropertyPills issue={issue} onUpdate={update} />}
          <div
            ref={notes.ref}
            {...notes.captureProps}
            id={minimap.descriptionId}
            className="group/description relative"
          >
            <div data-comment-content={issue.id}>
              {isWhole ? <IssueDescription issue={issue} update={update} /> : <MissingText {...props} />}
            </div>
            {notes.popup}
            {isWhole && <IssueReactions issueId={issue.id} />}
          </div>
          {showsRest && <SubIssues issue={issue} id={minimap.subIssuesId} />}
          {showsRest && <LocalDirectoryHint projectId={issue.project_id} assignedAgent={assignedAgent} />}
        </div>
        {/* No box of its own, which would keep the sticky comment box below the issue's text and partly out of sight. */}
        <div className="contents [&>*]:mx-auto [&>*]:w-full [&>*]:max-w-180 [&>*]:shrink-0 [&>*]:px-6 [&>:first-child]:pt-5">
          {showsRest && (
            <IssueTimeline
              issueId={issue.id}
              scroller={scroller}
              highlightCommentId={props.highlightCommentId}
              highlightRequestToken={props.highlightRequestToken}
              highlightRequestPending={props.highlightRequestPending ?? false}
              onHighlightLanded={props.onHighlightLanded}
              highlightAppRequestId={props.highlightAppRequestId}
              onLandingEnd={onLandingEnd}
              minimap={minimap.place}
              annotationComposer={notes.composer}
              onEditAnnotation={(id) => notes.editAnnotation(id, true)}
              inboxBar={inbox?.bar(
                !isGuest && (
                  <InboxIssueActions
                    issue={issue}
                    onUpdate={update}
                    onMarkDuplicate={markDuplicate}
                    isDuplicate={isDuplicateIssue(issue)}
                  />
                ),
              )}
            />
          )}
        </div>
      </div>
      {/* Left of the scroll bar. */}
      <div ref={minimap.setElement} className="absolute inset-y-0 right-3.5 w-0" />
    </div>
  )
}

/** Opens the page where it was left, unless it is opened for a comment. */
function useReadingPlace(props: IssueContentProps) {
  const { issue, variant, inbox } = props
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const opensAtHighlight = useOpensAtHighlight(issue.id, props)
  const hasAnchor = useStoredTimelineAnchor(issue.id) !== null
  const keepsOffset = !opensAtHighlight && !hasAnchor
  // Inbox and peek show one issue after the other under the same address.
  const sharesAddress = variant === 'peek' || inbox !== undefined
  const restoreKey = `${variant ?? 'inbox'}:${issue.id}`
  const restore = useRestoredScrollRef(SCROLL_KEY, { disabled: sharesAddress || !keepsOffset })
  useIssueDetailScrollRestore({
    restoreKey,
    scrollContainerEl: sharesAddress ? scroller : null,
    ready: true,
    disabled: !keepsOffset,
  })
  const attach = useCallback(
    (element: HTMLElement | null) => {
      setScroller(element)
      restore(element)
    },
    [restore],
  )
  const ownOffset = useRestoredScrollOffset(SCROLL_KEY) ?? 0
  const offset = sharesAddress ? savedScrollPosition(restoreKey) : ownOffset
  return { scroller, attach, wasScrolled: !opensAtHighlight && (hasAnchor || offset > 0) }
}

function useAssignedAgent({ assignee_type, assignee_id }: Issue) {
  const { data: agents } = useQuery({ ...agentListOptions(useWorkspaceId()), enabled: assignee_type === 'agent' })
  return assignee_type === 'agent' ? agents?.find(({ id }) => id === assignee_id) : undefined
}

/** The rest of the issue is known from a list. */
function MissingText({ loadFailed, isRetrying, retry }: Pick<IssuePageProps, 'loadFailed' | 'isRetrying' | 'retry'>) {
  const { t } = useT('issues')
  if (!loadFailed) return <TextSkeleton />
  return (
    <p role="alert" className="flex items-center gap-3 text-label font-normal text-muted-foreground">
      {t(($) => $.detail.load_failed)}
      <Button variant="outline" size="sm" loading={isRetrying} onClick={retry}>
        {t(($) => $.detail.load_retry)}
      </Button>
    </p>
  )
}
