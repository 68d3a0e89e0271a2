import { useT } from '@quorvel/core/lib/use-t.ts'
import { Zap } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: an autopilot with its triggers and runs
export default function AutopilotDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Zap} title={t(($) => $.tab.autopilot)} />
}
