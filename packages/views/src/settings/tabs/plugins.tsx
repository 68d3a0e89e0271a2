import { useT } from '@quorvel/core/lib/use-t.ts'
import { Blocks } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the plugins of the workspace
export default function PluginsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Blocks} title={t(($) => $.page.tabs.plugins)} />
}
