import type { LocalMachineProps } from '../../runtimes/local-machine.ts'
import { AgentsPage } from '../list/agents-page.tsx'

/** The list shows runtimes by their names, so it needs nothing that only this computer knows. */
const AgentsScreen = (_: LocalMachineProps) => <AgentsPage />
export default AgentsScreen
