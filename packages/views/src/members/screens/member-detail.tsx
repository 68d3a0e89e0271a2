import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleUser } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a member with their issues
export default function MemberDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={CircleUser} title={t(($) => $.tab.member)} />
}
