import { useQuery, type QueryClient } from '@tanstack/react-query'
import { entriesUnder } from '../../cache/entries-under.ts'
import type { Issue } from '../../types/issue.ts'
import { copiesIn, issueEntryIndex } from '../cache/entry-index.ts'
import { issueKeys } from '../keys.ts'
import { issueDetailOptions } from './issue-detail.ts'
import { issueRouteRef } from './issue-ref.ts'

/** The issue with an identifier, if its UUID entry is cached. */
export function cachedIssueByIdentifier(
  cache: QueryClient,
  workspaceId: string,
  identifier: string,
): Issue | undefined {
  const details = entriesUnder(cache, issueKeys.detail(workspaceId, '').slice(0, -1))
  return details
    .map(({ queryKey, state }) => ({ key: queryKey.at(-1), issue: state.data as Issue | undefined }))
    .find(({ key, issue }) => issue?.identifier === identifier && key === issue.id)?.issue
}

/** The labels of an issue that is in any cached list. Undefined if no list has them. */
export const cachedIssueLabels = (cache: QueryClient, workspaceId: string, issueId: string): Issue['labels'] =>
  issueEntryIndex(cache)
    .holding(workspaceId, issueId)
    .flatMap((entry) => copiesIn(entry, issueId))
    .find(({ labels }) => labels)?.labels

/**
 * The URL segment for an issue whose UUID is known: its identifier if any cached list contains it. Sends no request.
 */
export function useIssueRouteRef(workspaceId: string, issueId: string): string {
  const { data } = useQuery({ ...issueDetailOptions(workspaceId, issueId), enabled: false })
  return data ? issueRouteRef(data) : issueId
}

/** The UUID of an issue that is in any cached list. Scans the lists, so call it only once for each URL. */
export const listedIssueId = (cache: QueryClient, workspaceId: string, identifier: string): string | undefined =>
  issueEntryIndex(cache).withIdentifier(workspaceId, identifier)?.id
