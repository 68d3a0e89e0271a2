import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: an agent with its work, instructions and runtime
export default function AgentDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Bot} title={t(($) => $.tab.agent)} />
}
