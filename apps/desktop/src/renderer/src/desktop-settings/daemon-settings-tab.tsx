import { useT } from '@quorvel/core/lib/use-t.ts'
import { PlaceholderScreen } from '@quorvel/views/placeholders/placeholder-screen.tsx'
import { Server } from 'lucide-react'

// placeholder: what the daemon on this machine does, and when it starts and stops
export function DaemonSettingsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Server} title={t(($) => $.desktop.daemon.title)} />
}
