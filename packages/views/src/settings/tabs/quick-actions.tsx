import { useT } from '@quorvel/core/lib/use-t.ts'
import { Zap } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: saved prompts that start with a click
export default function QuickActionsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Zap} title={t(($) => $.page.tabs.quick_actions)} />
}
