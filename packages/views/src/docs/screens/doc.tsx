import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { DocsGate } from '../home/docs-gate.tsx'
import { DocPageContent } from '../page/doc-page-content.tsx'

export default function DocRoute() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return (
    <DocsGate>
      <DocPageContent docId={id} />
    </DocsGate>
  )
}
