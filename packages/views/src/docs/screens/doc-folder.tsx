import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { DocsGate } from '../home/docs-gate.tsx'
import { DocsHomePageContent } from '../home/docs-home-page-content.tsx'

export default function DocFolderRoute() {
  const [, , , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return (
    <DocsGate>
      {/* The key makes another folder start with its own scroll position. */}
      <DocsHomePageContent key={id} folderId={id} />
    </DocsGate>
  )
}
