import { useT } from '@quorvel/core/lib/use-t.ts'
import { AlarmClock } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the wakeups of all issues, on a tab of the autopilots page
export function WorkspaceWakeups() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={AlarmClock} title={t(($) => $.nav.autopilots)} />
}
