import { useT } from '@quorvel/core/lib/use-t.ts'
import { Wrench } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the tool servers of the workspace
export default function ToolServersTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Wrench} title={t(($) => $.page.tabs.mcp)} />
}
