/*
 * Shows one issue in a panel: a header with the caller's actions and the identifier, and below it
 * a scrolling body. `useCanonicalIssue` supplies the issue and the state of its request, from
 * which `body` picks one of four views: the issue, a not-found message, a failure with a retry
 * button, or a skeleton. The header is drawn in each of these states, so the caller's actions stay
 * within reach while nothing has loaded. Title and properties are drawn as soon as the issue is
 * there, while the code that renders the description is loaded separately.
 */
import { useCanonicalIssue } from '@quorvel/core/issues/refs/use-canonical-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/ui/button.tsx'
import { Skeleton } from '@quorvel/ui/components/ui/skeleton.tsx'
import { CircleAlert, FileX } from 'lucide-react'
import { lazy, Suspense, type ReactNode } from 'react'
import { CollectionPageState } from '../../../../layout/collection-list/collection-page-state.tsx'
import { CurrentIssueRenderContextProvider } from '../../../peek/current-issue.tsx'
import { IssuePropertyRow } from './issue-property-row.tsx'

/**
 * `lazy` wants a module with a default export, so the named one is wrapped. Until the code
 * arrives, the `Suspense` around the description, which has no fallback, leaves its place empty
 * and keeps the title and properties visible.
 */
const IssueText = lazy(() => import('./issue-text.tsx').then((module) => ({ default: module.IssueText })))

interface IssueDetailProps {
  issueId: string
  variant: 'peek'
  defaultSidebarOpen: boolean
  leadingAction: ReactNode
  trailingActions: ReactNode
  /** After the person has deleted the issue from here. */
  onDelete: () => void
}

/** One issue as it is read beside the others: what it is about, how it stands, and who has it. */
// placeholder: an issue's own menu with its deletion, title and text that can be changed, sub-issues, activity, comments and runs
export function IssueDetail({ issueId, leadingAction, trailingActions }: IssueDetailProps) {
  const { issue, notFound, loadFailed, isRetrying, retry } = useCanonicalIssue(useWorkspaceId(), issueId)
  const { t } = useT('issues')
  const body = () => {
    // The issue is tested first, so one that is at hand stays on screen even if `notFound` or
    // `loadFailed` is set as well.
    if (issue)
      return (
        <article className="flex flex-col gap-3 px-6 pt-3 pb-8">
          <h2 className="text-title text-pretty wrap-anywhere select-text">{issue.title}</h2>
          <IssuePropertyRow issue={issue} />
          {issue.description && (
            <Suspense>
              <CurrentIssueRenderContextProvider value={issue}>
                <IssueText markdown={issue.description} />
              </CurrentIssueRenderContextProvider>
            </Suspense>
          )}
        </article>
      )
    if (notFound)
      return (
        <CollectionPageState
          icon={FileX}
          title={t(($) => $.detail.not_found_title)}
          description={t(($) => $.detail.not_found)}
        />
      )
    if (loadFailed)
      return (
        <CollectionPageState
          icon={CircleAlert}
          tone="destructive"
          title={t(($) => $.detail.load_failed)}
          actions={
            <Button variant="outline" loading={isRetrying} onClick={retry}>
              {t(($) => $.detail.load_retry)}
            </Button>
          }
        />
      )
    return <IssueDetailSkeleton />
  }
  return (
    <>
      <header className="flex h-12 flex-none items-center gap-3 pr-2 pl-3">
        {leadingAction}
        <span translate="no" className="truncate font-mono text-caption text-muted-foreground select-text">
          {issue?.identifier}
        </span>
        <div className="ml-auto flex-none">{trailingActions}</div>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">{body()}</div>
    </>
  )
}

/**
 * Stays invisible for the first 150 ms, because `fill-mode-both` applies the start of the fade
 * during the delay too. An issue that loads within that time causes no flash of grey bars.
 */
const IssueDetailSkeleton = () => (
  <div aria-busy className="flex animate-in flex-col gap-3 px-6 pt-3 delay-150 fade-in fill-mode-both">
    <Skeleton className="h-6 w-4/5" />
    <div className="flex h-7 items-center gap-4">
      <Skeleton className="h-3 w-20" />
      <Skeleton className="h-3 w-16" />
      <Skeleton className="h-3 w-24" />
    </div>
    <Skeleton className="h-3 w-full" />
    <Skeleton className="h-3 w-11/12" />
    <Skeleton className="h-3 w-3/5" />
  </div>
)
