import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AgentCreatedPage } from '../create/form/agent-created-page.tsx'

/** The page at "agents/new/done/:agentId". */
export default function AgentCreatedScreen() {
  const agentId = segmentsOf(useNavigation().pathname).map(decodeRouteParam)[4] ?? ''
  return <AgentCreatedPage agentId={agentId} />
}
