import SharedRuntimeDetailPage from '@quorvel/views/runtimes/screens/runtime-detail.tsx'
import { useParams } from 'react-router'
import { DaemonRuntimeActions } from '../daemon/daemon-runtime-actions.tsx'
import { useDesktopRuntimeContext } from '../daemon/desktop-runtime-context.ts'

/** The page of a machine. For this computer it includes the daemon's controls. */
export default function RuntimeDetailPage() {
  const { id } = useParams()
  const context = useDesktopRuntimeContext()
  if (!id) return null
  return (
    <SharedRuntimeDetailPage
      runtimeId={id}
      {...context}
      localMachineActions={<DaemonRuntimeActions />}
      hasLocalMachine
    />
  )
}
