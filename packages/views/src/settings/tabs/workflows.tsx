import { useT } from '@quorvel/core/lib/use-t.ts'
import { Workflow } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: statuses and the handoffs between them
export default function WorkflowsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Workflow} title={t(($) => $.page.tabs.workflows)} />
}
