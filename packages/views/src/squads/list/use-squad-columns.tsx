/*
 * Defines the columns of the squad table: their headings, widths, sorting keys and cells. Squads
 * carry only the ids of their leader and creator, so the hook turns the given agents and members
 * into lookup maps that the cells use for names. The result is memoized and rebuilt when the
 * language or one of those lists changes.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { useMemo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { CollectionEmptyValue, CollectionNameCell } from '../../layout/collection-list/collection-cells.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { LeaderCell, MembersCell } from './squad-cells.tsx'

export function useSquadColumns(agents: readonly Agent[], members: readonly Member[]): CollectionColumn<Squad>[] {
  const { t } = useT('squads')
  const locale = useLocale()
  return useMemo(() => {
    // Created once for all rows, since building a formatter costs far more than using it.
    const dateFormat = new Intl.DateTimeFormat(locale, { dateStyle: 'medium' })
    // Maps spare each cell a search through the whole list.
    const agentOf = new Map(agents.map((agent) => [agent.id, agent]))
    // Keyed by user_id because creator_id holds a user's id, not that of a membership.
    const memberOf = new Map(members.map((member) => [member.user_id, member]))
    return [
      {
        key: 'name',
        header: t(($) => $.page.table.name),
        width: 220,
        sortKey: 'name',
        cell: (squad) => (
          <CollectionNameCell
            icon={
              <ActorAvatar
                actorType="squad"
                actorId={squad.id}
                name={squad.name}
                avatarUrl={squad.avatar_url ?? null}
                size="sm"
                profileLink={false}
              />
            }
            title={squad.name}
            titleTooltip={squad.name}
            description={squad.description}
          />
        ),
      },
      {
        key: 'leader',
        header: t(($) => $.page.table.leader),
        width: 160,
        core: true,
        // The id is passed along with the lookup result, which is undefined for a leader missing
        // from the list.
        cell: ({ leader_id }) => <LeaderCell leaderId={leader_id} leader={agentOf.get(leader_id)} />,
      },
      {
        key: 'members',
        header: t(($) => $.page.table.members),
        width: 120,
        sortKey: 'members',
        hideable: true,
        cell: (squad) => <MembersCell squad={squad} />,
      },
      {
        key: 'creator',
        header: t(($) => $.page.table.creator),
        width: 144,
        hideable: true,
        // Two cases differ here: without a creator id the cell is shown as empty, while an id of
        // an unknown member still renders the actor, only without a name.
        cell: ({ creator_id }) =>
          creator_id ? (
            <ActorWithName type="member" id={creator_id} name={memberOf.get(creator_id)?.name} />
          ) : (
            <CollectionEmptyValue />
          ),
      },
      {
        key: 'created',
        header: t(($) => $.page.table.created),
        width: 104,
        sortKey: 'created',
        hideable: true,
        className: 'tabular-nums',
        cell: ({ created_at }) => {
          // A missing date becomes the empty text, which parses to NaN just like a malformed one.
          // Testing for NaN matters because Intl's format throws a RangeError on it, and one bad
          // date would then break the rendering.
          const time = Date.parse(created_at ?? '')
          return Number.isNaN(time) ? <CollectionEmptyValue /> : dateFormat.format(time)
        },
      },
    ]
  }, [t, locale, agents, members])
}
