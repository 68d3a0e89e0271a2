/*
 * Turns a sorted list of agents into a short section for the profile card, where each agent links
 * to its own page. The heading counts all of them, including those not listed.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { ActorMark } from '../actors/actor-mark.tsx'
import { CardActorLink, CardSection } from '../actors/profile-card/card-section.tsx'

/**
 * Used for both the slice and the remainder, so the two cannot drift apart.
 */
const SHOWN = 2

/** Shows the first two of a person's agents and the number of the others. `agents` must already be sorted. */
export function OwnedAgentsSection({ agents }: { agents: readonly Agent[] }) {
  const { t } = useT('members')
  const paths = useWorkspacePaths()
  // Five agents leave 3. A single one gives -1, which is why the text needs `hidden > 0` and not
  // just a value other than 0.
  const hidden = agents.length - SHOWN
  return (
    <CardSection
      heading={t(($) => $.card.agents_section, { count: agents.length })}
      more={hidden > 0 && t(($) => $.card.more_agents, { count: hidden })}
    >
      {agents.slice(0, SHOWN).map(({ id, name, description }) => (
        <CardActorLink
          key={id}
          href={paths.agentDetail(id)}
          avatar={<ActorMark actorType="agent" actorId={id} size="sm" showStatusDot />}
          name={name}
          description={description}
        >
          <span
            aria-hidden
            className="flex-none text-caption text-muted-foreground opacity-0 group-hover/line:opacity-100"
          >
            {t(($) => $.card.detail_link)}
          </span>
        </CardActorLink>
      ))}
    </CardSection>
  )
}
