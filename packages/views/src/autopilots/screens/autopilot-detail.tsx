/*
 * Takes the autopilot's id from the third path segment and shows its details.
 */
import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AutopilotDetailPage } from '../detail/autopilot-detail-page.tsx'

/** The page of an autopilot. */
export default function AutopilotDetailScreen() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  // The key remounts the page for another id, so no state carries over.
  return <AutopilotDetailPage key={id} autopilotId={id} />
}
