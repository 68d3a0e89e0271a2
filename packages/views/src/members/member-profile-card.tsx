/*
 * Builds a person's card from three queries: members, agents and run counts. Only the member list
 * decides whether there is a card. The other two start as empty lists, so the card can show before
 * they answer. `ownedAgents` puts the agents in order, and `OwnedAgentsSection` depends on that,
 * since it shows just the first ones.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { agentRunCounts30dOptions } from '@quorvel/core/agents/agent-lists.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent, AgentRunCount } from '@quorvel/core/types/agent.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useQuery } from '@tanstack/react-query'
import { ProfileCard, ProfileCardWithoutActor } from '../actors/profile-card/profile-card.tsx'
import { OwnedAgentsSection } from './owned-agents-section.tsx'
import { RoleBadge } from './role-badge.tsx'

/** Returns a person's active agents, sorted by the number of runs in the last month. */
function ownedAgents(agents: Agent[], userId: string, runs: AgentRunCount[], locale: string): Agent[] {
  // An agent missing here counts as 0 runs, so until the counts arrive the order is by name alone.
  const runsOf = new Map(runs.map(({ agent_id, run_count }) => [agent_id, run_count]))
  const { compare } = new Intl.Collator(locale)
  // A difference of 0 falls through `||` to the names. With 5 runs for B and none for C and A, the
  // order is B, A, C.
  return agents
    .filter(({ owner_id, archived_at }) => owner_id === userId && !archived_at)
    .toSorted((a, b) => (runsOf.get(b.id) ?? 0) - (runsOf.get(a.id) ?? 0) || compare(a.name, b.name))
}

/** A card with a person's profile and agents. */
export function MemberProfileCard({ userId }: { userId: string }) {
  const { t } = useT('members')
  const locale = useLocale()
  const ws = useWorkspaceId()
  const members = useQuery(memberListOptions(ws))
  const { data: agents = [] } = useQuery(agentListOptions(ws))
  const { data: runs = [] } = useQuery(agentRunCounts30dOptions(ws))

  const member = members.data?.find(({ user_id }) => user_id === userId)
  // After a failed query or in a list without this person, `isPending` is false, and both cases
  // show the same text.
  if (!member) return <ProfileCardWithoutActor isLoading={members.isPending} text={t(($) => $.card.unavailable)} />

  const owned = ownedAgents(agents, userId, runs, locale)
  return (
    <ProfileCard
      actor={member}
      kind="member"
      badge={<RoleBadge role={member.role} />}
      status={
        <TruncatedTooltip content={member.email}>
          <span className="truncate text-caption text-muted-foreground">{member.email}</span>
        </TruncatedTooltip>
      }
    >
      {owned.length > 0 && <OwnedAgentsSection agents={owned} />}
    </ProfileCard>
  )
}
