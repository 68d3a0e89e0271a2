import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: what to do with an agent that was just made
export default function AgentCreatedScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Bot} title={t(($) => $.tab.create_agent)} />
}
