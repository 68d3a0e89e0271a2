import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { issueSubscribersOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { isOwnIssue } from './use-unsubscribe-archive.ts'

interface UnsubscribeOffer {
  /** Whether the user can unsubscribe. False for the user's own issues, and until the data for this decision has loaded. */
  offered: boolean
  /** Whether to ask if sub-issues should be included. Also true until it is known whether there are any. */
  asksScope: boolean
  childCountKnown: boolean
  childCount: number
}

export function useUnsubscribeOffer(issueId: string, userId: string): UnsubscribeOffer {
  const ws = useWorkspaceId()
  const issue = useIssue(ws, issueId)
  const { data: agents } = useQuery(agentListOptions(ws))
  const { data: subscribers } = useQuery(issueSubscribersOptions(issueId))
  const children = useQuery({ ...childIssuesOptions(ws, issueId), enabled: issue !== undefined })
  const isSubscribed = subscribers?.some(({ user_type, user_id }) => user_type === 'member' && user_id === userId)
  const childCountKnown = children.isSuccess && !children.isFetching
  const childCount = children.data?.length ?? 0
  return {
    offered: Boolean(issue && agents && isSubscribed && !isOwnIssue(issue, userId, agents)),
    asksScope: !childCountKnown || childCount > 0,
    childCountKnown,
    childCount,
  }
}
