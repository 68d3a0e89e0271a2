import type { QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'
import { cachedIssueByIdentifier } from './cached-issue.ts'
import { issueDetailOptions } from './issue-detail.ts'
import { isIssueUuid } from './issue-ref.ts'

/** The issue with a UUID or identifier, fetched only if it isn't cached. */
export const fetchIssueByRef = async (cache: QueryClient, ws: string, ref: string): Promise<Issue> =>
  (isIssueUuid(ref) ? undefined : cachedIssueByIdentifier(cache, ws, ref)) ??
  cache.ensureQueryData(issueDetailOptions(ws, ref))
