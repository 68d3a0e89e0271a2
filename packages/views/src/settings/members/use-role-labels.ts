import { useT } from '@quorvel/core/lib/use-t.ts'
import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { Crown, Eye, ShieldCheck, UserRound, type LucideIcon } from 'lucide-react'
import { useMemo } from 'react'
import { ROLES } from './member-rights.ts'

const ROLE_ICONS: Record<MemberRole, LucideIcon> = { owner: Crown, admin: ShieldCheck, member: UserRound, guest: Eye }

export interface RoleLabel {
  label: string
  description: string
  icon: LucideIcon
}

/** Returns the localized name and description of each role. */
export function useRoleLabels(): Record<MemberRole, RoleLabel> {
  const { t } = useT('settings')
  return useMemo(() => {
    const named = ROLES.map((role) => [
      role,
      {
        label: t(($) => $.members.roles[role].label),
        description: t(($) => $.members.roles[role].description),
        icon: ROLE_ICONS[role],
      },
    ])
    return Object.fromEntries(named) as Record<MemberRole, RoleLabel>
  }, [t])
}
