/*
 * Takes the squad's id from the third path segment, decoded, and renders its page; a shorter path
 * gives an empty id.
 */
import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { SquadDetailPage } from '../page/squad-detail-page.tsx'

/** Route component for a squad's page. */
export default function SquadDetailScreen() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return <SquadDetailPage squadId={id} />
}
