import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useState, type Ref } from 'react'
import { flushSync } from 'react-dom'
import { useRestoredScrollOffset, useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { InboxIssueActions } from '../../inbox/bar/inbox-issue-actions.tsx'
import { IssueDuplicateBanner } from '../relations/issue-duplicate-banner.tsx'
import { LocalDirectoryHint } from '../timeline/local-directory-hint.tsx'
import { SourceContextBadge } from '../timeline/source-context/source-context-badge.tsx'
import { IssueTimeline, type IssueTimelineHandle } from '../timeline/issue-timeline.tsx'
import { useOpensAtHighlight } from '../timeline/position/highlight-request.ts'
import { useStoredTimelineAnchor } from '../timeline/position/timeline-anchor.ts'
import {
  savedScrollPosition,
  useIssueDetailScrollRestore,
} from '../timeline/position/use-issue-detail-scroll-restore.ts'
import { type DescriptionPresence, IssueDescription } from './issue-description.tsx'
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

const SCROLL_ID = 'issue'

interface IssueContentProps extends IssuePageProps {
  timelineRef: Ref<IssueTimelineHandle>
  /** Called once the highlighted comment is in view, or can't be found. */
  onLandingEnd: () => void
  onDescriptionPresence: (presence: DescriptionPresence | undefined) => void
}

/** The scrolling column of an issue's page: its texts, sub-issues and timeline. */
export function IssueContent(props: IssueContentProps) {
  const { issue, isWhole, variant, inbox, onLandingEnd } = props
  const handleUpdateField = useUpdateIssueFields(issue)
  const isPeek = variant === 'peek'
  const { scroller, attach, wasScrolled } = useReadingPlace(props)
  const showsRest = useShowsRest(wasScrolled)
  const minimap = useMinimapPlace(issue)
  const notes = useDescriptionAnnotations(issue)
  const isGuest = useIsGuest(useWorkspaceId())
  const markDuplicate = useMarkDuplicate(issue)
  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={attach}
        data-tab-scroll-root={isPeek ? 'issue-peek' : SCROLL_ID}
        className="issue-scroller flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain outline-none [scrollbar-gutter:stable] [&>*]:shrink-0"
      >
        <div className={issueColumn}>
          <IssueDuplicateBanner issue={issue} onUnmark={() => handleUpdateField({ status: 'todo' })} />
          <IssueTitle issue={issue} update={handleUpdateField} className={isPeek ? issuePeekTitle : issuePageTitle} />
          {issue.source_context && <SourceContextBadge context={issue.source_context} />}
          {isPeek && <IssuePropertyPills issue={issue} onUpdate={handleUpdateField} />}
          <div
            ref={notes.ref}
            {...notes.captureProps}
            id={minimap.descriptionId}
            className="group/description relative"
          >
            <div data-comment-content={issue.id}>
              {isWhole ? (
                <IssueDescription issue={issue} update={handleUpdateField} onPresence={props.onDescriptionPresence} />
              ) : (
                <MissingText {...props} />
              )}
            </div>
            {notes.popup}
            {isWhole && <IssueReactions issueId={issue.id} />}
          </div>
          {showsRest && <SubIssues issue={issue} id={minimap.subIssuesId} />}
          {showsRest && <IssueDirectoryHint issue={issue} />}
        </div>
        {/* `contents`, because the comment box can only stick within its parent's box, which would start below the issue's text. */}
        <div className="contents [&>*]:mx-auto [&>*]:w-full [&>*]:max-w-180 [&>*]:shrink-0 [&>*]:px-6 [&>:first-child]:pt-5">
          {showsRest && (
            <IssueTimeline
              ref={props.timelineRef}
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
                    onUpdate={handleUpdateField}
                    onMarkDuplicate={markDuplicate}
                    isDuplicate={isDuplicateIssue(issue)}
                  />
                ),
              )}
            />
          )}
        </div>
      </div>
      {/* Positioned to the left of the scrollbar. */}
      <div ref={minimap.attach} className="absolute inset-y-0 right-3.5 w-0" />
    </div>
  )
}

/**
 * Whether to render the timeline. This waits for the first paint, unless `atOnce` is set or the user opens the find bar,
 * which is part of the timeline.
 */
function useShowsRest(atOnce: boolean): boolean {
  const isPainted = useIsPainted(atOnce)
  const [isSearched, setSearched] = useState(false)
  const showsRest = isPainted || isSearched
  useKeyDown(
    // The timeline contains the find bar and the listener that opens it. `flushSync` mounts the timeline before this key press
    // reaches that listener, so the find bar opens at the first press.
    (event) => shortcutMatchesEvent(getShortcut('findInIssue'), event) && flushSync(() => setSearched(true)),
    { first: true, disabled: showsRest },
  )
  return showsRest
}

/** Restores the scroll position, unless the page opens at a comment. */
function useReadingPlace(props: IssueContentProps) {
  const { issue, variant, inbox } = props
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const opensAtHighlight = useOpensAtHighlight(issue.id, props)
  const hasAnchor = useStoredTimelineAnchor(issue.id) !== null
  const restoresOffset = !opensAtHighlight && !hasAnchor
  // Inbox and peek show several issues under the same address.
  const sharesAddress = variant === 'peek' || inbox !== undefined
  const restoreKey = `${variant ?? 'inbox'}:${issue.id}`
  const restore = useRestoredScrollRef(SCROLL_ID, { disabled: sharesAddress || !restoresOffset })
  useIssueDetailScrollRestore({
    restoreKey,
    scrollContainerEl: sharesAddress ? scroller : null,
    ready: true,
    skipRestore: !restoresOffset,
  })
  const attach = useCallback(
    (element: HTMLElement | null) => {
      setScroller(element)
      restore(element)
    },
    [restore],
  )
  const ownOffset = useRestoredScrollOffset(SCROLL_ID) ?? 0
  const offset = sharesAddress ? savedScrollPosition(restoreKey) : ownOffset
  return { scroller, attach, wasScrolled: !opensAtHighlight && (hasAnchor || offset > 0) }
}

function IssueDirectoryHint({ issue: { project_id, assignee_type, assignee_id } }: { issue: Issue }) {
  const isAgent = assignee_type === 'agent'
  const { data: agents } = useQuery({ ...agentListOptions(useWorkspaceId()), enabled: isAgent })
  const agent = isAgent ? agents?.find(({ id }) => id === assignee_id) : undefined
  // If the agent is unknown, the hint would show the folders of this computer, although the agent may run on another one.
  if (isAgent && !agent) return null
  return <LocalDirectoryHint projectId={project_id} assignedAgent={agent} />
}

/** Shown instead of the description while only the fields from the issue list are cached. */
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
