import { useT } from '@quorvel/core/lib/use-t.ts'
import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { Crown, Eye, ShieldCheck, UserRound, type LucideIcon } from 'lucide-react'
import { useCallback } from 'react'

const ROLE_ICONS: Record<MemberRole, LucideIcon> = { owner: Crown, admin: ShieldCheck, member: UserRound, guest: Eye }

export interface RoleLabel {
  label: string
  description: string
  icon: LucideIcon
}

/** Returns a function for the localized name and description of a role. A role of a newer server has only its own name. */
export function useRoleLabel(): (role: MemberRole) => RoleLabel {
  const { t } = useT('settings')
  return useCallback(
    (role) =>
      Object.hasOwn(ROLE_ICONS, role)
        ? {
            label: t(($) => $.members.roles[role].label),
            description: t(($) => $.members.roles[role].description),
            icon: ROLE_ICONS[role],
          }
        : { label: role, description: '', icon: UserRound },
    [t],
  )
}
