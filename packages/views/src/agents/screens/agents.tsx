import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'
import type { LocalMachineProps } from '../../runtimes/local-machine.ts'

// placeholder: the agents and what they are doing
export default function AgentsScreen(_: LocalMachineProps) {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Bot} title={t(($) => $.nav.agents)} />
}
