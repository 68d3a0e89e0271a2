/*
 * Builds the filter menu of the squads page with one section for leaders and one for creators.
 * Each section tells the shared menu which values a squad has and how to present a value, while
 * the selected filters live with the caller.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { SquadFilters } from '@quorvel/core/squads/squads-view-store.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Crown, UserPen } from 'lucide-react'
import { actorOption } from '../../actors/actor-with-name.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'

interface SquadFilterMenuProps {
  filters: SquadFilters
  /**
   * The dimension must be a key of the filters, which ties the section names below to the stored
   * filter state.
   */
  onToggleFilter: (dimension: keyof SquadFilters, value: string) => void
  /** The squads in the current scope, before filters are applied. */
  squads: readonly Squad[]
  agents: readonly Agent[]
  members: readonly Member[]
}

export function SquadFilterMenu({ filters, onToggleFilter, squads, agents, members }: SquadFilterMenuProps) {
  const { t } = useT('squads')
  return (
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={onToggleFilter}
      rows={squads}
      sections={[
        {
          dimension: 'leaders',
          icon: Crown,
          label: t(($) => $.page.table.leader),
          // Wrapped in an array because a row may have several values in a dimension; a squad has
          // one leader.
          valuesOf: ({ leader_id }) => [leader_id],
          optionOf: (leaderId) => actorOption('agent', leaderId, agents.find(({ id }) => id === leaderId)?.name),
        },
        {
          dimension: 'creators',
          icon: UserPen,
          label: t(($) => $.page.table.creator),
          // Creators are matched by user_id below, since creator_id refers to a user.
          valuesOf: ({ creator_id }) => [creator_id],
          optionOf: (userId) => actorOption('member', userId, members.find(({ user_id }) => user_id === userId)?.name),
        },
      ]}
    />
  )
}
