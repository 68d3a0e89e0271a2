import { useT } from '@quorvel/core/lib/use-t.ts'
import { Building2 } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: name, address and rules of the workspace
export default function WorkspaceTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Building2} title={t(($) => $.page.tabs.workspace)} />
}
