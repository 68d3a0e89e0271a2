import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AiBuilderSessionPage } from '../create/builder/ai-builder-session-page.tsx'

/** The page at "agents/new/ai/:sessionId". */
export default function AiBuilderSessionScreen() {
  const sessionId = segmentsOf(useNavigation().pathname).map(decodeRouteParam)[4] ?? ''
  return <AiBuilderSessionPage sessionId={sessionId} />
}
