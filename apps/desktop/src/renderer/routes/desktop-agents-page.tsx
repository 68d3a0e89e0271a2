import AgentsPage from '@quorvel/views/agents/screens/agents.tsx'
import { useLocalMachine } from '../daemon/desktop-runtime-context.ts'

/** The agents, with those on this computer marked. */
export default function DesktopAgentsPage() {
  const { localDaemonId, localMachineName } = useLocalMachine()
  return <AgentsPage localDaemonId={localDaemonId} localMachineName={localMachineName} hasLocalMachine />
}
