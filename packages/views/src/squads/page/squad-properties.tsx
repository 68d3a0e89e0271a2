/*
 * Shows the facts about a squad as labelled rows in a side panel: leader, members, visibility,
 * creator and dates. Everything is read from the props, and the leader is the one value that can
 * be changed, through a dropdown for users who may manage the squad. A choice goes to
 * `onSetLeader`, and the row shows the new leader when the parent passes an updated squad. Values
 * that are missing appear as a dash.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { Squad, SquadMember } from '@quorvel/core/types/agent.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Globe } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { ObjectPanelSection, ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { PICKER_TRIGGER_CLASS } from '../../pickers/property-picker.tsx'

/**
 * `members` must be the full list, since it supplies the candidates for leader as well as the
 * count. `isSettingLeader` locks the dropdown while a change is running.
 */
interface SquadPropertiesProps {
  squad: Squad
  members: readonly SquadMember[]
  canManage: boolean
  isArchived: (member: SquadMember) => boolean
  isSettingLeader: boolean
  onSetLeader: (agentId: string) => void
}

/**
 * Limits the avatars but not the number beside them: a squad of six shows four avatars and a count
 * of 6.
 */
const SHOWN_MEMBERS = 4

export function SquadProperties({
  squad,
  members,
  canManage,
  isArchived,
  isSettingLeader,
  onSetLeader,
}: SquadPropertiesProps) {
  const { t } = useT('squads')
  const { t: ofLayout } = useT('layout')
  const { getActorName } = useActorName()
  const locale = useLocale()
  const { leader_id, creator_id, created_at, updated_at } = squad
  // Humans and archived agents can't be chosen as leader. If the current leader has been archived,
  // the trigger still shows it, but no entry in the list is marked as selected.
  const candidates = members.filter((member) => member.member_type === 'agent' && !isArchived(member))
  // Shared by both forms of the row: the content of the dropdown's trigger for managers, and plain
  // content for everyone else. Choosing the current leader again in the dropdown is ignored, so it
  // sends no request.
  const leader = <ActorWithName type="agent" id={leader_id} name={getActorName('agent', leader_id)} />
  // `Date.parse` gives NaN for the empty string as well as for an unreadable date, so a single NaN
  // check covers both and leads to the dash. Without that check, `Intl.DateTimeFormat` would throw
  // a RangeError while rendering.
  const created = Date.parse(created_at ?? '')
  return (
    <ObjectPanelSection title={ofLayout(($) => $.object_page.properties)}>
      <ObjectProperty label={t(($) => $.details.leader)}>
        {canManage ? (
          <DropdownMenu>
            <DropdownMenuTrigger
              disabled={isSettingLeader}
              render={<button type="button" className={PICKER_TRIGGER_CLASS} />}
            >
              {leader}
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end" className="min-w-44">
              <DropdownMenuRadioGroup
                value={leader_id}
                onValueChange={(agentId: string) => agentId !== leader_id && onSetLeader(agentId)}
              >
                {candidates.map(({ member_id }) => (
                  <DropdownMenuRadioItem key={member_id} value={member_id} label={getActorName('agent', member_id)}>
                    <ActorWithName type="agent" id={member_id} name={getActorName('agent', member_id)} />
                  </DropdownMenuRadioItem>
                ))}
              </DropdownMenuRadioGroup>
            </DropdownMenuContent>
          </DropdownMenu>
        ) : (
          leader
        )}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.details.members)}>
        <span className="flex">
          {members.slice(0, SHOWN_MEMBERS).map(({ member_type, member_id }) => (
            <span key={`${member_type}:${member_id}`} className="rounded-sm ring-2 ring-page-canvas not-first:-ml-1">
              <ActorAvatar actorType={member_type} actorId={member_id} size="xs" />
            </span>
          ))}
        </span>
        {t(($) => $.profile_card.member_count, { count: members.length })}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.details.visibility)}>
        <Globe size={14} aria-hidden className="flex-none text-muted-foreground" />
        {t(($) => $.details.visibility_workspace)}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.details.created_by)}>
        {creator_id ? <ActorWithName type="member" id={creator_id} name={getActorName('member', creator_id)} /> : '—'}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.details.created)}>
        {Number.isNaN(created)
          ? '—'
          : new Intl.DateTimeFormat(locale, { year: 'numeric', month: 'short', day: 'numeric' }).format(created)}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.details.updated)}>
        {updated_at ? <RelativeTime date={updated_at} /> : '—'}
      </ObjectProperty>
    </ObjectPanelSection>
  )
}
