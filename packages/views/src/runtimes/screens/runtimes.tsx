import { useT } from '@quorvel/core/lib/use-t.ts'
import { Monitor } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'
import type { LocalMachineProps } from '../local-machine.ts'

// placeholder: the machines and the runtimes on them
export default function RuntimesScreen(_: LocalMachineProps) {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Monitor} title={t(($) => $.nav.runtimes)} />
}
