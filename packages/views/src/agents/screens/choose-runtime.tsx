import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: where a new agent will run
export default function ChooseRuntimeScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Bot} title={t(($) => $.tab.create_agent)} />
}
