/*
 * Renders one row per squad member, with a role, the activity of agents and a menu of actions. The
 * section works out per member what the row needs, such as whether it is the leader or could
 * become it, and hands the callbacks down through rest props to the row and then to its menu. No
 * member data is kept in state here: the actions go to the parent, and the rows change when new
 * props arrive.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { SquadMember, SquadMemberStatus } from '@quorvel/core/types/agent.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Bot, Crown, Ellipsis, Plus, Trash2, UserPlus, UsersRound } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import {
  ObjectSection,
  ObjectSectionAction,
  ObjectSectionCard,
  ObjectSectionEmpty,
} from '../../layout/object-page/object-section.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { RoleEditor } from './role-editor.tsx'

/**
 * The changes that a parent carries out for the list. Adding belongs to the section as a whole,
 * while the other three act on one member. `onSetLeader` takes a bare id because the leader is
 * always an agent, whereas the others take the whole member, whose type is needed beside the id to
 * identify it.
 */
export interface SquadMemberActions {
  onAdd: () => void
  onSetLeader: (agentId: string) => void
  onRemove: (member: SquadMember) => void
  /** Must reject if the request fails. */
  onRoleChange: (member: SquadMember, role: string) => Promise<unknown>
}

/**
 * `statuses` may lack an entry for a member, in which case the row shows no activity. `isArchived`
 * is a function because the member record alone is not used to decide this.
 */
interface SquadMembersSectionProps extends SquadMemberActions {
  members: readonly SquadMember[]
  leaderId: string
  statuses: readonly SquadMemberStatus[]
  canManage: boolean
  isArchived: (member: SquadMember) => boolean
  isSettingLeader: boolean
}

/** Lists the members of a squad, with the current activity of its agents. */
export function SquadMembersSection({
  members,
  leaderId,
  statuses,
  canManage,
  isArchived,
  isSettingLeader,
  ...actions
}: SquadMembersSectionProps) {
  const { t } = useT('squads')
  const addLabel = t(($) => $.members_tab.add_member_button)
  return (
    <ObjectSection
      title={t(($) => $.members_tab.section_title)}
      count={members.length}
      action={
        canManage && (
          <ObjectSectionAction icon={UserPlus} onClick={actions.onAdd}>
            {addLabel}
          </ObjectSectionAction>
        )
      }
    >
      {members.length === 0 ? (
        <ObjectSectionEmpty
          icon={UsersRound}
          title={t(($) => $.members_tab.empty_title)}
          description={t(($) => $.members_tab.empty_description)}
          action={
            canManage && (
              <Button variant="outline" size="sm" onClick={actions.onAdd}>
                <Plus />
                {addLabel}
              </Button>
            )
          }
        />
      ) : (
        <ObjectSectionCard>
          {members.map((member) => {
            // Both the type and the id are compared for the leader, since `leaderId` is an agent's
            // id. A human member with an equal id would otherwise get the leader badge and lose
            // the remove action. The row key joins type and id for the same reason: `agent:7` and
            // `member:7` are two different rows.
            const isAgent = member.member_type === 'agent'
            const isLeader = isAgent && member.member_id === leaderId
            return (
              <MemberRow
                key={`${member.member_type}:${member.member_id}`}
                member={member}
                isLeader={isLeader}
                status={statuses.find(({ member_id }) => member_id === member.member_id)}
                canManage={canManage}
                isArchived={isArchived(member)}
                canLead={canManage && isAgent && !isLeader && !isArchived(member)}
                isSettingLeader={isSettingLeader}
                {...actions}
              />
            )
          })}
        </ObjectSectionCard>
      )}
    </ObjectSection>
  )
}

/**
 * `canLead` is decided by the section and passed through the row untouched, whereas the right to
 * remove is worked out in the row itself.
 */
interface MemberRowProps extends Omit<SquadMemberActions, 'onAdd'> {
  member: SquadMember
  isLeader: boolean
  status: SquadMemberStatus | undefined
  canManage: boolean
  isArchived: boolean
  /** Whether this member can become the leader. */
  canLead: boolean
  /**
   * Disables the leader action in the menus of all rows while a change of leader is running, so
   * that a second one can't be started from another row.
   */
  isSettingLeader: boolean
}

/**
 * Lays out one member. The props that the row doesn't read itself, such as `canLead`,
 * `isSettingLeader` and the callbacks for leader and removal, are collected in `menu` and spread
 * into `MemberMenu`, so a new menu prop needs no change to this parameter list. For an agent,
 * being archived takes precedence over any activity status.
 */
function MemberRow({ member, isLeader, status, canManage, isArchived, onRoleChange, ...menu }: MemberRowProps) {
  const { t } = useT('squads')
  const { getActorName } = useActorName()
  // A missing role becomes an empty string, which gives `RoleEditor` a string in any case and
  // hides the role text from users who can't manage the squad.
  const { member_type: type, member_id: id, role = '' } = member
  const isAgent = type === 'agent'
  const name = getActorName(type, id)
  // The leader can't be removed, so another agent has to be made leader first. An agent's row has
  // a menu even without this right, because its page can be opened from there. A human's row
  // without it gets an empty span of a button's width instead, which keeps the columns of the rows
  // aligned.
  const canRemove = canManage && !isLeader
  return (
    <div className="group/member flex min-h-12 items-center gap-3 py-1.5 pr-2 pl-3">
      <ActorAvatar
        actorType={type}
        actorId={id}
        size="md"
        showStatusDot={isAgent}
        enableHoverCard={isAgent}
        hoverCardVariant="live"
      />
      <div className="flex min-w-0 flex-1 items-center gap-2">
        <span className="max-w-full flex-none truncate font-medium">{name}</span>
        {isLeader && (
          <Badge variant="warning" className="h-[18px] px-1.5 text-micro">
            <Crown size={10} aria-hidden />
            {t(($) => $.members_tab.leader_chip)}
          </Badge>
        )}
        <span className="flex-none text-caption text-muted-foreground">{t(($) => $.member_type[type])}</span>
        {canManage ? (
          <RoleEditor value={role} onSave={(next) => onRoleChange(member, next)} />
        ) : (
          role && <span className="-ml-1 truncate text-caption text-muted-foreground">· {role}</span>
        )}
      </div>
      {isAgent && (isArchived || status) && (
        <div className="flex max-w-[45%] min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
          {isArchived ? t(($) => $.profile_card.archived) : status && <MemberState status={status} />}
        </div>
      )}
      {isAgent || canRemove ? (
        <MemberMenu member={member} name={name} canRemove={canRemove} {...menu} />
      ) : (
        <span className="size-(--button-height-xs) flex-none" />
      )}
    </div>
  )
}

/**
 * The map is keyed by plain strings, so a status outside these three can be looked up without a
 * type error and gives undefined, which `MemberState` handles.
 */
const SQUAD_STATUS_LABEL_KEYS = new Map<string, 'status_working' | 'status_queued' | 'status_idle'>([
  ['working', 'status_working'],
  ['queued', 'status_queued'],
  ['idle', 'status_idle'],
])

/**
 * Describes what an agent is doing, in one of two forms. A working agent with at least one active
 * issue gets a link to the first issue and a count of the rest. Any other known status gets its
 * label, followed by the time of the last activity unless the agent is working.
 */
function MemberState({ status: { status, active_issues, last_active_at } }: { status: SquadMemberStatus }) {
  const { t } = useT('squads')
  const timeAgo = useTimeAgo()
  const paths = useWorkspacePaths()
  // With three active issues, the first is linked and `further.length` is 2, which is the number
  // shown after it. With an empty list, `issue` is undefined and the code falls through to the
  // plain label.
  const [issue, ...further] = active_issues
  if (status === 'working' && issue)
    return (
      <>
        <span className="flex-none">{t(($) => $.detail.working_on)}</span>
        <TooltipHint label={issue.title}>
          <AppLink
            href={paths.issueDetail(issueRouteRef({ id: issue.issue_id, identifier: issue.identifier }))}
            newTabTitle={issue.title}
            className="truncate font-mono text-foreground uppercase hover:underline"
          >
            {issue.identifier}
          </AppLink>
        </TooltipHint>
        {issue.issue_status === 'blocked' && (
          <Badge variant="destructive" className="h-[18px] px-1.5 text-micro">
            {t(($) => $.members_tab.issue_status_blocked)}
          </Badge>
        )}
        {further.length > 0 && (
          <span className="flex-none">· {t(($) => $.members_tab.active_issue_more, { count: further.length })}</span>
        )}
      </>
    )
  // A working agent without an active issue also arrives here and gets the label alone. An idle
  // agent with a `last_active_at` gets the label, a dot and the relative time.
  const key = SQUAD_STATUS_LABEL_KEYS.get(status)
  // A status that has no label shows nothing, rather than a raw value from the server.
  if (!key) return null
  return (
    <span className="truncate">
      {t(($) => $.members_tab[key])}
      {status !== 'working' && last_active_at && ` · ${timeAgo(last_active_at)}`}
    </span>
  )
}

/**
 * `canLead` and `canRemove` already include the right to manage the squad, so the menu doesn't
 * check it again.
 */
interface MemberMenuProps extends Pick<SquadMemberActions, 'onSetLeader' | 'onRemove'> {
  member: SquadMember
  name: string
  canLead: boolean
  canRemove: boolean
  isSettingLeader: boolean
}

/**
 * Builds the menu from up to three actions. The caller must render it for an agent or a removable
 * member, because otherwise it would open empty. Its button is transparent until the row is
 * hovered or has focus, or the menu is open, and stays visible on devices without hover.
 */
function MemberMenu({ member, name, canLead, canRemove, isSettingLeader, onSetLeader, onRemove }: MemberMenuProps) {
  const { t } = useT('squads')
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  // Besides the link to the agent's page, this decides on the separator: a human's menu has
  // nothing above the remove action, so a separator there would be its first entry.
  const isAgent = member.member_type === 'agent'
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={t(($) => $.detail.member_menu, { name })}
        render={<Button variant="ghost" size="icon-xs" />}
        className="opacity-0 group-focus-within/member:opacity-100 group-hover/member:opacity-100 data-popup-open:opacity-100 [@media(hover:none)]:opacity-100"
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-auto">
        {isAgent && (
          <DropdownMenuItem onClick={() => push(paths.agentDetail(member.member_id))}>
            <Bot />
            {t(($) => $.members_tab.view_agent_tooltip)}
          </DropdownMenuItem>
        )}
        {canLead && (
          <DropdownMenuItem disabled={isSettingLeader} onClick={() => onSetLeader(member.member_id)}>
            <Crown />
            {t(($) => $.members_tab.make_leader_tooltip)}
          </DropdownMenuItem>
        )}
        {canRemove && (
          <>
            {isAgent && <DropdownMenuSeparator />}
            <DropdownMenuItem variant="destructive" onClick={() => onRemove(member)}>
              <Trash2 />
              {t(($) => $.members_tab.remove_member_tooltip)}
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
