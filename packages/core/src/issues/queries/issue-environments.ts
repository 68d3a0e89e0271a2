import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueEnvironments } from '../../api/endpoints/environments.ts'
import { issueKeys } from '../keys.ts'

const isChanging = ({ environments, pending_starts }: IssueEnvironments) =>
  pending_starts.length > 0 || environments.some(({ pending_action }) => pending_action?.status === 'pending')

/**
 * Processes that agents left running for an issue. There is no event for them, so they are polled, more often while a
 * command is pending.
 */
export const issueEnvironmentsOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: issueKeys.environments(ws, issueId),
    queryFn: () => api.listIssueEnvironments(issueId),
    enabled: ws !== '' && issueId !== '',
    refetchInterval: ({ state }) => (state.data && isChanging(state.data) ? 5000 : 60_000),
  })
