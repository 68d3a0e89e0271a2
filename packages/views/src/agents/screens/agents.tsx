import type { LocalMachineProps } from '../../runtimes/local-machine.ts'
import { AgentsPage } from '../list/agents-page.tsx'

/**
 * Screens receive the local machine as a property. This one ignores it, because the list only shows the names of
 * runtimes.
 */
const AgentsScreen = (_: LocalMachineProps) => <AgentsPage />
export default AgentsScreen
