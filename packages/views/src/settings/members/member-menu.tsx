import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member, MemberRole } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Check, Ellipsis, FolderOpen, KeyRound, UserMinus } from 'lucide-react'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'
import { memberRights, offeredRoles } from './member-rights.ts'
import { useRoleLabel } from './use-role-label.ts'

export interface MemberCommands {
  changeRole: (member: Member, role: MemberRole) => void
  manageProjects: (member: Member) => void
  resetPassword: (member: Member) => void
  remove: (member: Member) => void
}

interface MemberMenuProps {
  viewer: Member | undefined
  member: Member
  areGuestsEnabled: boolean
  isLastOwner: boolean
  disabled: boolean
  commands: MemberCommands
}

/**
 * Menu with the actions that the current user may perform on a member. Renders nothing if there are none. The menu's content is mounted
 * when it is first opened.
 */
export function MemberMenu({ disabled, ...props }: MemberMenuProps) {
  const { t } = useT('settings')
  const { viewer, member } = props
  const rights = memberRights(viewer, member)
  if (!rights.change && !rights.resetPassword && !rights.remove) return null
  const button = (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={t(($) => $.members.member_actions, { name: member.name })}
      disabled={disabled}
    >
      <Ellipsis />
    </Button>
  )
  return (
    <DeferredPopup ariaHasPopup="menu" triggerRender={button}>
      {(open, setOpen) => (
        <DropdownMenu open={open} onOpenChange={setOpen}>
          <DropdownMenuTrigger render={button} />
          <DropdownMenuContent align="end">
            <MemberMenuEntries {...props} />
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </DeferredPopup>
  )
}

function MemberMenuEntries({
  viewer,
  member,
  areGuestsEnabled,
  isLastOwner,
  commands,
}: Omit<MemberMenuProps, 'disabled'>) {
  const { t } = useT('settings')
  const roleLabel = useRoleLabel()
  const { change, resetPassword, remove } = memberRights(viewer, member)
  const isGuest = member.role === 'guest'
  return (
    <>
      {viewer && change && (
        <DropdownMenuGroup>
          <DropdownMenuLabel>{t(($) => $.members.change_role)}</DropdownMenuLabel>
          {offeredRoles(viewer, member, areGuestsEnabled).map((role) => {
            const { label, description, icon: Icon } = roleLabel(role)
            const isCurrent = role === member.role
            const isRefused = isLastOwner && role !== 'owner'
            const item = (
              <DropdownMenuItem
                key={role}
                aria-current={isCurrent || undefined}
                disabled={isRefused}
                onClick={() => !isCurrent && commands.changeRole(member, role)}
              >
                {isCurrent ? <Check /> : <Icon />}
                {isGuest && role === 'member' ? t(($) => $.members.make_member) : label}
              </DropdownMenuItem>
            )
            return (
              <DeferredTooltip
                key={role}
                side="left"
                content={isRefused ? t(($) => $.members.cannot_demote_last_owner_title) : description}
                trigger={item}
              />
            )
          })}
        </DropdownMenuGroup>
      )}
      {change && isGuest && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem onClick={() => commands.manageProjects(member)}>
            <FolderOpen />
            {t(($) => $.members.manage_projects)}
          </DropdownMenuItem>
        </>
      )}
      {change && (resetPassword || remove) && <DropdownMenuSeparator />}
      {resetPassword && (
        <DropdownMenuItem onClick={() => commands.resetPassword(member)}>
          <KeyRound />
          {t(($) => $.members.reset_password_action)}
        </DropdownMenuItem>
      )}
      {resetPassword && remove && <DropdownMenuSeparator />}
      {remove && (
        <DropdownMenuItem variant="destructive" onClick={() => commands.remove(member)}>
          <UserMinus />
          {t(($) => $.members.remove_action)}
        </DropdownMenuItem>
      )}
    </>
  )
}
