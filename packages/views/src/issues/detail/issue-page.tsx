/*
 * Lays out one issue that is already in hand: a header, the content column and, outside the peek
 * variant, a properties sidebar. The component holds the state these parts share. One update
 * function serves header and sidebar, one timeline ref goes to the header, the content and the
 * deliverables provider, and the description's presence is reported by the content and read by the
 * header. The measured page width decides whether the sidebar sits in the split view or in a
 * sheet.
 */
import type { useShownIssue } from '@quorvel/core/issues/refs/use-shown-issue.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Sheet, SheetContent, SheetTitle } from '@quorvel/ui/components/sheet.tsx'
import { startTransition, useCallback, useMemo, useRef, useState } from 'react'
import { RightSidebarSplitView, useRightSidebarSplit } from '../../layout/right-sidebar/right-sidebar-split.tsx'
import { useIsNarrowPage } from '../../layout/right-sidebar/use-is-narrow-page.ts'
import { useRightSidebarShortcut } from '../../layout/right-sidebar/use-right-sidebar-shortcut.ts'
import { useRegisterCommandBarContext } from '../../search/command-bar-context.ts'
import type { IssueTimelineHandle } from '../timeline/issue-timeline.tsx'
import { useOpensAtHighlight } from '../timeline/position/highlight-request.ts'
import { CurrentIssueRenderContextProvider } from '../peek/current-issue.tsx'
import { IssueDeliverablesProvider } from '../deliverables/issue-deliverables-provider.tsx'
import { IssueContent } from './issue-content.tsx'
import type { DescriptionPresence } from './issue-description.tsx'
import type { IssueDetailProps } from './issue-detail.tsx'
import './issue-detail.css'
import { IssueHeader } from './issue-header.tsx'
import { IssueSidebar } from './issue-sidebar.tsx'
import { IssueSidebarSkeletonRows } from './load-frames.tsx'
import { ISSUE_LAYOUT_ID } from './page-styles.ts'
import { useMarkIssueReadWhileViewing, useReadNotificationsWhileViewing } from './use-mark-read-while-viewing.ts'
import { useUpdateIssueFields } from './use-update-issue-fields.ts'

/**
 * The issue is required here, so a caller has to settle the case of no issue first. The load-state
 * fields take their types from the hook's return value and reach the header and the content
 * through the props spread.
 */
export type IssuePageProps = Omit<IssueDetailProps, 'showBackLink' | 'skipInitialRefetch'> &
  Pick<ReturnType<typeof useShownIssue>, 'isWhole' | 'loadFailed' | 'isRetrying' | 'retry'> & { issue: Issue }

export function IssuePage(props: IssuePageProps) {
  const { t } = useT('issues')
  const { issue, readsInbox = true } = props
  const ws = useWorkspaceId()
  useMarkIssueReadWhileViewing(ws, issue.id)
  useReadNotificationsWhileViewing(ws, issue.id, readsInbox)
  const issuesPath = useWorkspacePaths().issues()
  // With an onDelete callback the path is undefined, and spreading undefined below adds no key, so
  // the command bar context then has no onDeletedFallbackPath at all.
  const fallbackPath = props.onDelete ? undefined : issuesPath
  useRegisterCommandBarContext(
    useMemo(
      () => ({ kind: 'issue', issue, ...(fallbackPath && { onDeletedFallbackPath: fallbackPath }) }),
      [issue, fallbackPath],
    ),
  )
  const handleUpdateField = useUpdateIssueFields(issue)
  const { id, identifier } = issue
  // A refetch or a status change yields a new issue object with the same id and identifier.
  // Memoizing on those two strings keeps the context value identical, so its consumers don't
  // render again for unrelated fields.
  const identity = useMemo(() => ({ id, identifier }), [id, identifier])
  const page = useRef<HTMLDivElement>(null)
  const timeline = useRef<IssueTimelineHandle>(null)
  const [presence, setPresence] = useState<DescriptionPresence>()

  const hasSidebar = props.variant !== 'peek'
  const isNarrow = useIsNarrowPage(page)
  const split = useRightSidebarSplit(props.layoutId ?? ISSUE_LAYOUT_ID, props.defaultSidebarOpen)
  // The sheet has its own open state, which starts closed. Toggling it on a narrow page leaves the
  // split's state as it was for when the page is wide again.
  const [isSheetOpen, setSheetOpen] = useState(false)
  const toggleSheet = () => setSheetOpen((isOpen) => !isOpen)
  const sidebarState = isNarrow
    ? { open: isSheetOpen, toggle: toggleSheet, isSheet: true }
    : { open: split.open, toggle: split.toggle, isSheet: false }
  // Hooks can't be called conditionally, so the peek variant passes a function that does nothing
  // instead of skipping the call.
  useRightSidebarShortcut(page, hasSidebar ? sidebarState.toggle : ignore)

  // Delays the sidebar until the requested comment is in view.
  const [isLanding, setLanding] = useState(useOpensAtHighlight(issue.id, props))
  // Nothing sets the flag back to true, so landing ends once per mounted page. The transition lets
  // React render the full sidebar at low priority, without blocking input or scrolling.
  const endLanding = useCallback(() => startTransition(() => setLanding(false)), [])
  // False in the peek variant, which leaves both the split view and the sheet without a sidebar.
  // Otherwise the same element goes to whichever of the two matches the width.
  const sidebar =
    hasSidebar && (isLanding ? <IssueSidebarSkeletonRows /> : <IssueSidebar issue={issue} update={handleUpdateField} />)
  return (
    <IssueDeliverablesProvider
      issue={issue}
      timeline={timeline}
      linkedFile={props.openDeliverable}
      onLinkDone={props.onDeliverableLinkDone}
    >
      <div ref={page} className="issue-page flex size-full min-h-0 min-w-0 flex-col">
        <IssueHeader
          {...props}
          update={handleUpdateField}
          timeline={timeline}
          presence={presence}
          sidebar={hasSidebar ? sidebarState : undefined}
        />
        {/* Used in both layouts, so that the content stays mounted when the page becomes narrow. */}
        <RightSidebarSplitView split={split} sidebar={!isNarrow && sidebar}>
          <CurrentIssueRenderContextProvider value={identity}>
            <IssueContent
              {...props}
              timelineRef={timeline}
              onLandingEnd={endLanding}
              onDescriptionPresence={setPresence}
            />
          </CurrentIssueRenderContextProvider>
        </RightSidebarSplitView>
        {isNarrow && sidebar && (
          <Sheet open={isSheetOpen} isChanged={false} onOpenChange={setSheetOpen}>
            <SheetContent showCloseButton={false} className="w-80 overflow-y-auto py-2 [scrollbar-gutter:stable]">
              <SheetTitle className="sr-only">{t(($) => $.detail.section_properties)}</SheetTitle>
              {sidebar}
            </SheetContent>
          </Sheet>
        )}
      </div>
    </IssueDeliverablesProvider>
  )
}

/**
 * Declared outside the component so that its identity is the same on each render.
 */
const ignore = () => {}
