import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'
import type { LocalMachineProps } from '../../runtimes/local-machine.ts'

// placeholder: where a new agent will run
export default function ChooseRuntimeScreen(_: LocalMachineProps) {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Bot} title={t(($) => $.tab.create_agent)} />
}
