import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { Issue } from '../../types/issue.ts'
import { writeEntry } from '../../cache/entries.ts'
import { issueKeys } from '../keys.ts'
import { cachedIssueByIdentifier } from './cached-issue.ts'
import { issueDetailOptions } from './issue-detail.ts'
import { isIssueUuid } from './issue-ref.ts'
import { useIssueReadState } from './use-issue-read-state.ts'

/**
 * The issue that an address names by UUID or identifier. Events reach an issue under its UUID only, so that is where it is read; an
 * identifier costs one request at most.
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
    // Given here and not written afterwards: the read would have started its own request by then.
    initialData: isIdentifier ? resolving.data : undefined,
  })

  const issue = canonicalId === undefined ? undefined : detail.data
  useEffect(() => {
    if (!issue?.identifier || issue.identifier === routeId) return
    // The next link by identifier finds it here.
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
