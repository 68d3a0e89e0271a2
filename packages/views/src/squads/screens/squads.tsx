import { useT } from '@quorvel/core/lib/use-t.ts'
import { Users } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the squads of agents and members
export default function SquadsScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Users} title={t(($) => $.nav.squads)} />
}
