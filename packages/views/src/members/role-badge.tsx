import { useT } from '@quorvel/core/lib/use-t.ts'
import { CardChip } from '../actors/profile-card/card-chip.tsx'

/** Shows a member's role. Guests have a badge of their own. */
export function RoleBadge({ role }: { role: string }) {
  const { t } = useT('members')
  const named = role === 'owner' || role === 'admin' ? role : 'member'
  return <CardChip className="flex-none">{t(($) => $.role[named])}</CardChip>
}
