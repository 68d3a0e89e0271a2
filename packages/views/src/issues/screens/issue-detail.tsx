import { useRecordIssueVisit } from '@quorvel/core/chat/use-record-visit.ts'
import { listedIssueId } from '@quorvel/core/issues/refs/cached-issue.ts'
import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useCanonicalIssue } from '@quorvel/core/issues/refs/use-canonical-issue.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { IssueDetail } from '../detail/issue-detail.tsx'
import { IssueDetailSkeleton, IssueLoadError, IssueNotFound } from '../detail/load-frames.tsx'
import { IssuePeekHost } from '../peek/issue-peek-host.tsx'

interface IssueDetailPageProps {
  /** Called after the issue was deleted. If missing, the page goes back to the list. */
  onDelete?: () => void
}

/** The screen for an issue's URL. */
export default function IssueDetailPage({ onDelete }: IssueDetailPageProps) {
  const [, , id = '', , name] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return <IssueDetailRoute key={useWorkspaceId()} routeId={id} onDelete={onDelete} deliverable={name} />
}

/**
 * The ids of the issues that were opened in this window, by workspace and `routeId`. The page of a deleted issue needs the id to find the
 * unsaved texts, and the server no longer returns it.
 */
const openedIds = new Map<string, string>()

interface IssueDetailRouteProps extends IssueDetailPageProps {
  /** The issue's identifier or UUID, as it appears in the URL. */
  routeId: string
  /** The deliverable that the URL refers to, if any. */
  deliverable?: string | undefined
}

export function IssueDetailRoute({ routeId, onDelete, deliverable }: IssueDetailRouteProps) {
  const ws = useWorkspaceId()
  const { hash, replace } = useNavigation()
  const paths = useWorkspacePaths()
  const read = useCanonicalIssue(ws, useKnownId(ws, routeId))
  const { canonicalId, issue } = read
  useCanonicalIssueUrl(routeId, issue?.identifier, hash, deliverable)
  useRecordIssueVisit(ws, issue)
  const place = `${ws}/${routeId}`
  useEffect(() => {
    if (canonicalId !== undefined) openedIds.set(place, canonicalId)
  }, [place, canonicalId])

  const frame = { showBackLink: onDelete === undefined }
  if (read.loadFailed && canonicalId === undefined)
    return <IssueLoadError {...frame} onRetry={read.retry} isRetrying={read.isRetrying} />
  if (read.isResolving) return <IssueDetailSkeleton />
  if (read.notFound || canonicalId === undefined)
    return <IssueNotFound {...frame} issueId={openedIds.get(place) ?? routeId} />
  const isSettled = routeId === issue?.identifier
  return (
    <IssuePeekHost>
      <IssueDetail
        key={canonicalId}
        {...frame}
        issueId={canonicalId}
        skipInitialRefetch={read.hasLoaded}
        onDelete={onDelete}
        highlightCommentId={isSettled ? commentIdIn(hash) : undefined}
        highlightAppRequestId={isSettled ? appRequestIdIn(hash) : undefined}
        openDeliverable={deliverable}
        onDeliverableLinkDone={
          deliverable === undefined ? undefined : () => replace(paths.issueDetail(issue?.identifier || routeId))
        }
      />
    </IssuePeekHost>
  )
}

const commentIdIn = (hash: string) => /^#comment-(.+)$/.exec(hash)?.[1]
const appRequestIdIn = (hash: string) => /^#app-request-(.+)$/.exec(hash)?.[1]

/**
 * Returns the issue's UUID if a cached list contains the issue, so that the page can render without waiting for the
 * server. Otherwise returns the id from the URL.
 */
function useKnownId(ws: string, routeId: string): string {
  const cache = useQueryClient()
  const find = () => ({ routeId, id: isIssueUuid(routeId) ? routeId : (listedIssueId(cache, ws, routeId) ?? routeId) })
  const [known, setKnown] = useState(find)
  if (known.routeId === routeId) return known.id
  const next = find()
  setKnown(next)
  return next.id
}

/**
 * Replaces the UUID in the URL with the issue's identifier, so that each issue has a single URL and Back doesn't stay
 * on the same issue.
 */
export function useCanonicalIssueUrl(
  routeId: string,
  identifier: string | undefined,
  hash = '',
  deliverable?: string,
): void {
  const { replace } = useNavigation()
  const paths = useWorkspacePaths()
  const used = useRef<string>(undefined)
  useEffect(() => {
    if (!identifier || routeId === identifier) return
    const path =
      deliverable === undefined ? paths.issueDetail(identifier) : paths.issueDeliverable(identifier, deliverable)
    const target = path + hash
    if (used.current === target) return
    used.current = target
    replace(target)
  }, [routeId, identifier, hash, deliverable, replace, paths])
}
