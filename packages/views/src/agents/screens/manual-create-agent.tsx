import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a new agent, set up by hand
export default function ManualCreateAgentScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Bot} title={t(($) => $.tab.create_agent)} />
}
