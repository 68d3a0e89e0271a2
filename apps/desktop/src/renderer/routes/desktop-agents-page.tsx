import AgentsPage from '@quorvel/views/agents/screens/agents.tsx'
import { useLocalMachine } from '../daemon/desktop-runtime-context.ts'

/** The agents page, which marks the agents on this computer. */
export default function DesktopAgentsPage() {
  const { localDaemonId, localMachineName } = useLocalMachine()
  return <AgentsPage localDaemonId={localDaemonId} localMachineName={localMachineName} hasLocalMachine />
}
