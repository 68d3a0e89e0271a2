/*
 * Holds the squad table's cells for the leader and the members; the members cell shows a few
 * avatars and sums up the others as a number.
 */
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import { squadMemberCount } from '@quorvel/core/squads/squad-rows.ts'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { CollectionEmptyValue } from '../../layout/collection-list/collection-cells.tsx'

const SHOWN_MEMBERS = 3

/**
 * The name is undefined if the leader is not among the loaded agents; the id is passed regardless.
 */
export const LeaderCell = ({ leaderId, leader }: { leaderId: string; leader: Agent | undefined }) => (
  <ActorWithName type="agent" id={leaderId} name={leader?.name} />
)

export function MembersCell({ squad }: { squad: Squad }) {
  const count = squadMemberCount(squad)
  if (count === 0) return <CollectionEmptyValue />
  const shown = squad.member_preview?.slice(0, SHOWN_MEMBERS) ?? []
  // Measured against the avatars really shown, not the limit: 5 members with 3 previews give +2,
  // but with only 2 previews +3, and without a preview +5.
  const hidden = count - shown.length
  return (
    <span className="flex items-center">
      {shown.map(({ member_type, member_id }) => (
        <span key={`${member_type}:${member_id}`} className="rounded-sm ring-2 ring-page-canvas not-first:-ml-1">
          <ActorAvatar
            actorType={member_type}
            actorId={member_id}
            size="xs"
            enableHoverCard={member_type === 'agent'}
            profileLink={false}
          />
        </span>
      ))}
      {hidden > 0 && <span className="ml-1.5 text-micro tabular-nums">{`+${hidden}`}</span>}
    </span>
  )
}
