import { useT } from '@quorvel/core/lib/use-t.ts'
import { CardChip } from '../actors/profile-card/card-chip.tsx'

/** What a member may do. Guests are told apart elsewhere. */
export function RoleBadge({ role }: { role: string }) {
  const { t } = useT('members')
  const named = role === 'owner' || role === 'admin' ? role : 'member'
  return <CardChip className="flex-none">{t(($) => $.role[named])}</CardChip>
}
