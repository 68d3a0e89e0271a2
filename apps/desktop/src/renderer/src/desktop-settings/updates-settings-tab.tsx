import { useT } from '@quorvel/core/lib/use-t.ts'
import { PlaceholderScreen } from '@quorvel/views/placeholders/placeholder-screen.tsx'
import { Download } from 'lucide-react'

// placeholder: the installed version, and the search for a newer one
export function UpdatesSettingsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Download} title={t(($) => $.desktop.tabs.updates)} />
}
