import { useT } from '@quorvel/core/lib/use-t.ts'
import { Zap } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: agent work that starts itself, with its next runs
export default function AutopilotsScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Zap} title={t(($) => $.nav.autopilots)} />
}
