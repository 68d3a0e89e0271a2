import { useT } from '@quorvel/core/lib/use-t.ts'
import { Users } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: members, invitations and links
export default function MembersTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Users} title={t(($) => $.page.tabs.members)} />
}
