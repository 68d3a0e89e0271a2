import { useT } from '@quorvel/core/lib/use-t.ts'
import { Users } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a squad with its members and work
export default function SquadDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Users} title={t(($) => $.tab.squad)} />
}
