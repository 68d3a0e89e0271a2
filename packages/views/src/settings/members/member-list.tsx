import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { memo, useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { usePageRows } from '../../windowing/use-page-rows.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { formatCatalogDate } from '../catalog/format-catalog-date.ts'
import { MemberMenu, type MemberCommands } from './member-menu.tsx'
import { useRoleLabel } from './use-role-label.ts'

const ROW_HEIGHT = 64

interface MemberListProps {
  members: readonly Member[]
  viewer: Member | undefined
  ownerCount: number
  areGuestsEnabled: boolean
  projectTitles: ReadonlyMap<string, string>
  /** Id of the member whose change is being saved. */
  busyId: string | undefined
  commands: MemberCommands
}

/** Lists the members. Only renders the visible rows, because a team can have thousands of members. */
export function MemberList({ members, ...shared }: MemberListProps) {
  const [list, setList] = useState<HTMLElement | null>(null)
  const count = members.length
  const [from, to] = usePageRows(list, count, ROW_HEIGHT)
  return (
    <SettingsCard>
      <ul ref={setList} className="@container relative" style={{ height: count * ROW_HEIGHT }}>
        {members.slice(from, to).map((member, index) => (
          <MemberRow
            key={member.id}
            member={member}
            top={(from + index) * ROW_HEIGHT}
            isBusy={shared.busyId === member.id}
            viewer={shared.viewer}
            isLastOwner={member.role === 'owner' && shared.ownerCount <= 1}
            areGuestsEnabled={shared.areGuestsEnabled}
            projectTitles={shared.projectTitles}
            commands={shared.commands}
          />
        ))}
      </ul>
    </SettingsCard>
  )
}

interface MemberRowProps extends Omit<MemberListProps, 'members' | 'ownerCount' | 'busyId'> {
  member: Member
  top: number
  isLastOwner: boolean
  isBusy: boolean
}

const MemberRow = memo(function MemberRow({ member, top, isBusy, projectTitles, ...menu }: MemberRowProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  const { label, icon: RoleIcon } = useRoleLabel()(member.role)
  const { user_id, name, email, role, created_at, project_ids = [] } = member
  const titles = role === 'guest' ? project_ids.flatMap((id) => projectTitles.get(id) ?? []) : []
  return (
    <li
      className="absolute inset-x-0 flex items-center gap-3 border-b border-surface-border pr-3 pl-4 last:border-b-0"
      style={{ top, height: ROW_HEIGHT }}
    >
      <ActorAvatar actorType="member" actorId={user_id} size="lg" />
      <div className="min-w-0 flex-1">
        <div className="flex min-w-0 items-center gap-2">
          <span className="truncate font-medium">{name}</span>
          {menu.viewer?.id === member.id && <Badge variant="secondary">{t(($) => $.members.you)}</Badge>}
          {titles.length > 0 && (
            <span className="truncate text-caption text-muted-foreground">
              {titles.join(t(($) => $.members.list_separator))}
            </span>
          )}
        </div>
        <div className="truncate text-caption text-muted-foreground">{email}</div>
      </div>
      {created_at && (
        <span className="hidden flex-none text-caption text-faint-foreground tabular-nums @lg:block">
          {t(($) => $.members.joined, { date: formatCatalogDate(created_at, locale) })}
        </span>
      )}
      <span className="flex w-32 flex-none items-center gap-1.5 text-caption text-muted-foreground">
        <RoleIcon size={14} className="flex-none" />
        <span className="truncate">{label}</span>
      </span>
      {/* Reserves the width of the menu button in rows without a menu, so that all rows are aligned. */}
      <span className="w-7 flex-none">
        <MemberMenu member={member} disabled={isBusy} {...menu} />
      </span>
    </li>
  )
})
