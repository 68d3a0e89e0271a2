import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { DocHistoryPageContent } from '../history/doc-history-page-content.tsx'
import { DocsGate } from '../home/docs-gate.tsx'

export default function DocHistoryRoute() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return (
    <DocsGate>
      <DocHistoryPageContent docId={id} />
    </DocsGate>
  )
}
