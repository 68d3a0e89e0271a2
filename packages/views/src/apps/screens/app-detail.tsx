import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AppDetailPage } from '../detail/app-detail-page.tsx'

export default function AppDetailScreen() {
  const [, , slug = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return <AppDetailPage key={slug} toolkitSlug={slug} />
}
