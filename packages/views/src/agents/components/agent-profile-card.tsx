/*
 * Joins the workspace's agents, runtimes and members on the client to describe one agent in a
 * hover card. The agent must be found before anything else is shown; runtime and owner are looked
 * up from its ids and may be missing. Control then narrows in steps: no agent gives a placeholder,
 * a guest gets a short card, and an archived agent gets a full card without its status and links.
 */
import { accessScopeOf } from '@quorvel/core/agents/agent-rows.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { memberListOptions, useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Separator } from '@quorvel/ui/components/separator.tsx'
import { useQuery } from '@tanstack/react-query'
import { Settings } from 'lucide-react'
import { CardChip } from '../../actors/profile-card/card-chip.tsx'
import { CardRows, MetaRow } from '../../actors/profile-card/card-rows.tsx'
import { ProfileCard, ProfileCardWithoutActor } from '../../actors/profile-card/profile-card.tsx'
import { AgentChannelLinks } from '../../channels/agent-channel-links.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { AgentAvailabilityLine } from './agent-availability-line.tsx'
import { ModelRow, RuntimeRow, SkillsRow } from './agent-profile-rows.tsx'
import { VisibilityBadge } from './visibility-badge.tsx'

/** The content of a hover card that shows an agent's description, runtime and owner. */
export function AgentProfileCard({ agentId }: { agentId: string }) {
  const { t } = useT('agents')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  // All queries are started before the early returns below, since hooks must run in the same order
  // on every render. They therefore also run for guests, whose card uses only the agent list.
  const agents = useQuery(agentListOptions(ws))
  const runtimes = useQuery(runtimeListOptions(ws))
  const members = useQuery(memberListOptions(ws))
  const isGuest = useIsGuest(ws)

  const agent = agents.data?.find(({ id }) => id === agentId)
  // Only the agent list can hold back the card. The other two queries merely fill rows and may
  // finish later.
  if (!agent)
    return <ProfileCardWithoutActor isLoading={agents.isPending} text={t(($) => $.profile_card.unavailable)} />

  const availability = <AgentAvailabilityLine workspaceId={ws} agentId={agentId} />
  // For guests, the server leaves out all other data of an agent.
  if (isGuest) return <ProfileCard actor={agent} kind="agent" status={availability} description={agent.description} />

  // Archiving swaps the visibility badge for a chip and removes the status, the page link, the
  // channel links and the settings button. The rows with runtime, model, skills and owner stay.
  const isArchived = Boolean(agent.archived_at)
  const page = paths.agentDetail(agentId)
  // Falsy if the agent has no owner, if the members have not loaded, or if the owner is not among
  // them. In each case the owner row is left out.
  const owner = agent.owner_id && members.data?.find(({ user_id }) => user_id === agent.owner_id)
  // The badge is omitted for the scope 'specific-people', because it can only express "private" or
  // "workspace". A missing visibility counts as 'workspace'.
  return (
    <ProfileCard
      actor={agent}
      kind="agent"
      badge={
        isArchived ? (
          <CardChip>{t(($) => $.row.archived)}</CardChip>
        ) : (
          accessScopeOf(agent) !== 'specific-people' && (
            <VisibilityBadge value={agent.visibility ?? 'workspace'} compact />
          )
        )
      }
      status={isArchived ? undefined : availability}
      link={isArchived ? undefined : { href: page, label: t(($) => $.profile_card.detail_link) }}
      description={agent.description}
    >
      <CardRows>
        <RuntimeRow agent={agent} runtime={runtimes.data?.find(({ id }) => id === agent.runtime_id)} />
        <ModelRow model={agent.model} thinkingLevel={agent.thinking_level} />
        {agent.skills && agent.skills.length > 0 && <SkillsRow skills={agent.skills.map(({ name }) => name)} />}
        {owner && <MetaRow label={t(($) => $.profile_card.owner_label)} value={owner.name} />}
      </CardRows>
      {!isArchived && (
        <>
          <AgentChannelLinks agent={agent} />
          <Separator />
          <Button variant="outline" size="xs" className="self-start" render={<AppLink href={`${page}?view=general`} />}>
            <Settings />
            {t(($) => $.detail.settings)}
          </Button>
        </>
      )}
    </ProfileCard>
  )
}
