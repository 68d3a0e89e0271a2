import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AgentDetailPage } from '../page/agent-detail-page.tsx'

/** The page of an agent. */
export default function AgentDetailScreen() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return <AgentDetailPage agentId={id} />
}
