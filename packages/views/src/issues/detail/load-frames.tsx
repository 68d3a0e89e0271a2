/*
 * Supplies what stands in for the issue page while there is no issue to show: a skeleton during
 * loading, and frames for an issue that wasn't found or failed to load. They share a header bar
 * that adapts to the window's title bar and takes leading and trailing content from the host. The
 * smaller skeleton pieces are exported too, so that parts of a loaded page can use the same
 * placeholders.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { ChevronLeft, FileX } from 'lucide-react'
import type { ReactNode } from 'react'
import { UnsavedTextsOfRecord } from '../../editor/unsaved-text/unsaved-texts-of-record.tsx'
import { LoadFailed, CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import {
  getAnimatedRightSidebarInitialOpen,
  useRightSidebarLayout,
} from '../../layout/right-sidebar/right-sidebar-layout.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useWindowTitleBar } from '../window-title-bar.tsx'
import { ISSUE_LAYOUT_ID, issueColumn, issuePageTitle } from './page-styles.ts'

interface DetailStateBarProps {
  children?: ReactNode
  trailing?: ReactNode
}

/**
 * A header for loading and error states. It is as high as the page's header, so that the layout doesn't change when the issue has loaded.
 */
export function DetailStateBar({ children, trailing }: DetailStateBarProps) {
  // Null when there is no window title bar to adapt to. The optional chaining then leaves the
  // header with its own classes.
  const titleBar = useWindowTitleBar()
  return (
    <header
      className={cn('flex h-12 flex-none items-center gap-2 border-b border-border pr-3 pl-4', titleBar?.className)}
    >
      {children}
      <div className={cn('ml-auto flex-none', titleBar?.controlsClassName)}>{trailing}</div>
    </header>
  )
}

interface FailureProps {
  /** Set to false if the host renders its own link back. */
  showBackLink?: boolean
  leading?: ReactNode
  trailing?: ReactNode
}

function FailureFrame({ leading, trailing, children }: Omit<FailureProps, 'showBackLink'> & { children: ReactNode }) {
  // Without a window title bar and without content for either end, the bar would be an empty
  // strip, so the failure message takes the whole height instead.
  const hasBar = useWindowTitleBar() !== null || Boolean(leading) || Boolean(trailing)
  return (
    <div className="flex h-full min-h-0 flex-col">
      {hasBar && <DetailStateBar trailing={trailing}>{leading}</DetailStateBar>}
      <div className="grid min-h-0 flex-1 place-items-center overflow-y-auto">{children}</div>
    </div>
  )
}

function BackButton() {
  const { t } = useT('issues')
  // A host may leave out canGoBack. In that case, or when it returns false, the button goes to the
  // issue list and replaces the current history entry, so going back later doesn't lead to the
  // failed page again.
  const { back, canGoBack, replace } = useNavigationActions()
  const paths = useWorkspacePaths()
  return (
    <Button variant="outline" size="sm" onClick={() => (canGoBack?.() ? back() : replace(paths.issues()))}>
      <ChevronLeft />
      {t(($) => $.detail.back)}
    </Button>
  )
}

interface IssueNotFoundProps extends FailureProps {
  issueId: string
}

/**
 * Takes the id alone because no issue object exists here; it is enough to look up unsaved texts
 * belonging to that issue and show them under the message. After the two named props, the rest
 * holds just leading and trailing, which go to the frame.
 */
export function IssueNotFound({ issueId, showBackLink = true, ...bar }: IssueNotFoundProps) {
  const { t } = useT('issues')
  return (
    <FailureFrame {...bar}>
      <CollectionPageState
        icon={FileX}
        title={t(($) => $.detail.not_found_title)}
        description={t(($) => $.detail.not_found)}
        actions={showBackLink && <BackButton />}
      >
        <UnsavedTextsOfRecord id={issueId} />
      </CollectionPageState>
    </FailureFrame>
  )
}

interface IssueLoadErrorProps extends FailureProps {
  onRetry: () => void
  isRetrying: boolean
}

/**
 * Holds no request state: the caller performs the retry and reports its progress through
 * isRetrying.
 */
export function IssueLoadError({ showBackLink = true, onRetry, isRetrying, ...bar }: IssueLoadErrorProps) {
  const { t } = useT('issues')
  return (
    <FailureFrame {...bar}>
      <LoadFailed
        title={t(($) => $.detail.load_failed)}
        retryLabel={t(($) => $.detail.load_retry)}
        isRetrying={isRetrying}
        onRetry={onRetry}
        actions={showBackLink && <BackButton />}
      />
    </FailureFrame>
  )
}

interface IssueDetailSkeletonProps {
  leading?: ReactNode
  trailing?: ReactNode
  sidebar?: boolean
  layoutId?: string
  /** The notification whose issue is loading. */
  inboxItem?: { identifier?: string | null; title: string }
}

/** The page while no field of the issue is cached. */
export function IssueDetailSkeleton({
  leading,
  trailing,
  sidebar = true,
  layoutId = ISSUE_LAYOUT_ID,
  inboxItem,
}: IssueDetailSkeletonProps) {
  // Reads the stored layout under the same default id as the loaded page, so the skeleton reserves
  // the sidebar column according to the same layout. A host that passes sidebar as false never
  // gets the column.
  const { defaultLayout } = useRightSidebarLayout(layoutId)
  const hasSidebar = sidebar && getAnimatedRightSidebarInitialOpen(true, defaultLayout)
  // Text that is already known shows at once: leading content comes first, then the notification's
  // identifier, then placeholders. A notification with a null identifier still shows its title
  // below placeholders in the bar. The placeholders carry the late class, whose fill mode keeps
  // them invisible during the 150 ms delay. The sidebar column also needs a container at least
  // 45rem wide.
  return (
    <div aria-busy className="flex h-full min-h-0 flex-col">
      <DetailStateBar trailing={trailing}>
        {leading ??
          (inboxItem?.identifier ? (
            <span translate="no" className="font-mono text-caption text-muted-foreground">
              {inboxItem.identifier}
            </span>
          ) : (
            <span className={cn('flex items-center gap-2', late)}>
              <Skeleton className="h-3 w-16" />
              <Skeleton className="h-3 w-24" />
              <Skeleton className="h-3 w-12" />
            </span>
          ))}
      </DetailStateBar>
      <div className="@container flex min-h-0 flex-1">
        <div className="min-w-0 flex-1">
          <div className={issueColumn}>
            {inboxItem ? (
              <h1 className={issuePageTitle}>{inboxItem.title}</h1>
            ) : (
              <Skeleton className={cn('h-8 w-3/4', late)} />
            )}
            <div className={cn('flex flex-col gap-5', late)}>
              <TextSkeleton />
              <hr className="border-border" />
              <Skeleton className="h-3 w-20" />
              <div className="flex items-center gap-3">
                <Skeleton className="size-6 rounded-full" />
                <Skeleton className="h-3 w-32" />
              </div>
              <Skeleton className="h-20 w-full rounded-lg" />
            </div>
          </div>
        </div>
        {hasSidebar && (
          <div className={cn('hidden w-80 flex-none border-l border-border py-2 md:@min-[45rem]:block', late)}>
            <IssueSidebarSkeletonRows />
          </div>
        )}
      </div>
    </div>
  )
}

/** Skeletons only show when loading takes noticeably long. */
const late = 'animate-in delay-150 fade-in fill-mode-both'

/**
 * Brings its own delay, so it can be used outside the page skeleton.
 */
export const TextSkeleton = () => (
  <div aria-busy className={cn('flex flex-col gap-2.5 py-1', late)}>
    <Skeleton className="h-3 w-full" />
    <Skeleton className="h-3 w-11/12" />
    <Skeleton className="h-3 w-3/5" />
  </div>
)

/**
 * Has no delay of its own, unlike the text skeleton. The page skeleton wraps it in a delayed
 * column, whereas the issue page shows it immediately while landing on a comment.
 */
export const IssueSidebarSkeletonRows = ({ className }: { className?: string }) => (
  <div aria-hidden className={cn('flex flex-col px-4', className)}>
    {['w-20', 'w-16', 'w-24', 'w-14'].map(rowSkeleton)}
    <hr className="my-3 border-border" />
    {['w-28', 'w-16', 'w-20'].map(rowSkeleton)}
  </div>
)

/**
 * The width doubles as the React key, so it must be unique within one list. 'w-16' and 'w-20' may
 * appear in both lists above, since keys are compared per array.
 */
const rowSkeleton = (width: string) => (
  <div key={width} className="flex h-8 items-center">
    <Skeleton className="mr-8 h-3 w-14" />
    <Skeleton className={cn('h-3', width)} />
  </div>
)
