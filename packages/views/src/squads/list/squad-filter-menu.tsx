import { useT } from '@quorvel/core/lib/use-t.ts'
import type { SquadFilters } from '@quorvel/core/squads/squads-view-store.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Crown, UserPen } from 'lucide-react'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'

interface SquadFilterMenuProps {
  filters: SquadFilters
  onToggleFilter: (dimension: keyof SquadFilters, value: string) => void
  /** The squads in the current scope, before filters are applied. */
  squads: readonly Squad[]
  agents: readonly Agent[]
  members: readonly Member[]
}

/** Returns a filter option for each agent or person, in the order in which they first occur. */
function optionsOf(
  type: 'agent' | 'member',
  ids: readonly (string | undefined)[],
  nameOf: (id: string) => string | undefined,
) {
  const counts = new Map<string, number>()
  for (const id of ids) if (id) counts.set(id, (counts.get(id) ?? 0) + 1)
  return Array.from(counts, ([value, count]) => ({
    value,
    count,
    label: <ActorWithName type={type} id={value} name={nameOf(value)} />,
  }))
}

export function SquadFilterMenu({ filters, onToggleFilter, squads, agents, members }: SquadFilterMenuProps) {
  const { t } = useT('squads')
  return (
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={onToggleFilter}
      sections={() => [
        {
          dimension: 'leaders',
          icon: Crown,
          label: t(($) => $.page.table.leader),
          options: optionsOf(
            'agent',
            squads.map(({ leader_id }) => leader_id),
            (leaderId) => agents.find(({ id }) => id === leaderId)?.name,
          ),
        },
        {
          dimension: 'creators',
          icon: UserPen,
          label: t(($) => $.page.table.creator),
          options: optionsOf(
            'member',
            squads.map(({ creator_id }) => creator_id),
            (userId) => members.find(({ user_id }) => user_id === userId)?.name,
          ),
        },
      ]}
    />
  )
}
