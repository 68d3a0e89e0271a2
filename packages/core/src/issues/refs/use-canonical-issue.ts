import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { Issue } from '../../types/issue.ts'
import { writeEntry } from '../../cache/entries.ts'
import { issueKeys } from '../keys.ts'
import { cachedIssueByIdentifier } from './cached-issue.ts'
import { issueDetailOptions } from './issue-detail.ts'
import { isIssueUuid } from './issue-ref.ts'
import { useIssueReadState, visibleRecord } from './use-issue-read-state.ts'

/**
 * The issue that a URL refers to by UUID or identifier. It is always read from the UUID's entry, because events only
 * update that one. An identifier needs one request at most.
 */
export function useCanonicalIssue(workspaceId: string, routeId: string, { enabled = true } = {}) {
  const cache = useQueryClient()
  const isIdentifier = !isIssueUuid(routeId)
  const resolves = enabled && isIdentifier && workspaceId !== '' && routeId !== ''
  const resolving = useQuery({
    ...issueDetailOptions(workspaceId, routeId),
    enabled: resolves,
    initialData: () => (isIdentifier ? cachedIssueByIdentifier(cache, workspaceId, routeId) : undefined),
  })

  const canonicalId = isIdentifier ? resolving.data?.id : routeId
  const detail = useQuery({
    ...issueDetailOptions(workspaceId, canonicalId ?? ''),
    enabled: enabled && canonicalId !== undefined && workspaceId !== '',
    // Passed as `initialData`, because writing it to the cache later would be too late to prevent a second request.
    initialData: isIdentifier ? resolving.data : undefined,
  })

  const issue = canonicalId === undefined ? undefined : visibleRecord(detail)
  useEffect(() => {
    if (!issue?.identifier || issue.identifier === routeId) return
    // Also stored under the identifier, so that the next link with it needs no request.
    writeEntry<Issue>(cache, issueKeys.detail(workspaceId, issue.identifier), (held) => held ?? issue)
  }, [cache, workspaceId, routeId, issue])

  const state = useIssueReadState(workspaceId, canonicalId ?? routeId, canonicalId === undefined ? resolving : detail)
  return {
    canonicalId,
    issue,
    hasLoaded: [resolving, detail].some((read) => read.isSuccess && read.isFetchedAfterMount),
    isResolving: resolves && canonicalId === undefined && !state.notFound && !state.loadFailed,
    ...state,
  }
}
