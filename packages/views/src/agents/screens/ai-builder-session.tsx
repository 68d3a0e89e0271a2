import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a new agent, set up in a conversation
export default function AiBuilderSessionScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Bot} title={t(($) => $.tab.create_agent)} />
}
