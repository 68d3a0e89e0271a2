import { useT } from '@quorvel/core/lib/use-t.ts'
import { Monitor } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'
import type { LocalMachineProps } from '../local-machine.ts'

export interface RuntimeDetailPageProps extends LocalMachineProps {
  runtimeId: string
}

// placeholder: a machine with its runtimes, and its start and stop if it is this one
export default function RuntimeDetailScreen({ localMachineActions }: RuntimeDetailPageProps) {
  const { t } = useT('layout')
  return (
    <PlaceholderScreen icon={Monitor} title={t(($) => $.tab.machine)}>
      {localMachineActions}
    </PlaceholderScreen>
  )
}
