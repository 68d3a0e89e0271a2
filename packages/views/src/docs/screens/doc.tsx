import { segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { DocPageContent } from '../page/doc-page-content.tsx'

// placeholder: the notice that documents are switched off on this server
export default function DocScreen() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeURIComponent)
  return <DocPageContent docId={id} />
}
