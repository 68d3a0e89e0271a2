import { useT } from '@quorvel/core/lib/use-t.ts'
import { Server } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the settings of one runtime
export default function RuntimeSettingsScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Server} title={t(($) => $.tab.runtime)} />
}
