/*
 * Builds a hover card from two workspace-wide queries, the agent list and the task snapshot, and
 * narrows both to one agent on the client. The list decides whether there is a card at all:
 * without a match, a placeholder takes its place. The snapshot feeds the two rows, while the
 * status line reads the agent's presence through its own hook.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { pickLatestTerminal } from '@quorvel/core/agents/latest-run.ts'
import { useAgentPresenceDetail } from '@quorvel/core/agents/use-agent-presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { CardRows } from '../../actors/profile-card/card-rows.tsx'
import { ProfileCard, ProfileCardWithoutActor } from '../../actors/profile-card/profile-card.tsx'
import { CurrentIssueRow, LastActivityRow } from './agent-live-rows.tsx'
import { availabilityConfig, workloadConfig } from './presence-display.ts'

function LiveStatus({ workspaceId, agentId }: { workspaceId: string; agentId: string }) {
  const { t } = useT('agents')
  const presence = useAgentPresenceDetail(workspaceId, agentId)
  // The hook returns the string 'loading' instead of a detail object, so this check has to come
  // before the destructuring.
  if (presence === 'loading') return <Skeleton className="my-0.5 h-3 w-16" />
  const { availability, workload } = presence
  // Archived wins over the workload: an archived agent whose workload is 'idle' gets the archive
  // icon and label, not those of 'idle'.
  const isArchived = availability === 'archived'
  const { icon: Icon, textClass } = isArchived ? availabilityConfig.archived : workloadConfig[workload]
  return (
    <span className={cn('flex items-center gap-1.5 text-caption', textClass)}>
      <Icon className="size-3" />
      {isArchived ? t(($) => $.availability.archived) : t(($) => $.workload[workload])}
    </span>
  )
}

/** The content of a hover card that shows an agent's current issue and its last activity. */
export function AgentLivePeekCard({ agentId }: { agentId: string }) {
  const { t } = useT('agents')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const agents = useQuery(agentListOptions(ws))
  // Until the snapshot has data, the empty default makes the issue row show its empty label
  // instead of a loading state.
  const { data: snapshot = [] } = useQuery(agentTaskSnapshotOptions(ws))

  const agent = agents.data?.find(({ id }) => id === agentId)
  // `isPending` lets the placeholder tell a list that is still loading from one that lacks this
  // agent.
  if (!agent)
    return <ProfileCardWithoutActor isLoading={agents.isPending} text={t(($) => $.profile_card.unavailable)} />

  const tasks = snapshot.filter(({ agent_id }) => agent_id === agentId)
  // A running task without an issue is skipped, so a later running task that has one can still
  // fill the first row.
  return (
    <ProfileCard actor={agent} kind="agent" status={<LiveStatus workspaceId={ws} agentId={agentId} />}>
      <CardRows labelWidth="long">
        <CurrentIssueRow
          workspaceId={ws}
          issueId={tasks.find(({ status, issue_id }) => status === 'running' && issue_id)?.issue_id}
          label={t(($) => $.live_peek.current_issue_label)}
          emptyLabel={t(($) => $.live_peek.no_current_issue)}
          linkTo={paths.issueDetail}
        />
        <LastActivityRow
          task={pickLatestTerminal(tasks)}
          label={t(($) => $.live_peek.last_activity_label)}
          emptyLabel={t(($) => $.live_peek.no_recent_activity)}
          failedLabel={t(($) => $.live_peek.failed_indicator)}
        />
      </CardRows>
    </ProfileCard>
  )
}
