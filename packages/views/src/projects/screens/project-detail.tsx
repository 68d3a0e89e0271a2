/*
 * Takes the project's id from the third segment of the current path and passes it, decoded, to the
 * detail page.
 */
import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { ProjectDetailPage } from '../detail/project-detail-page.tsx'

/** The screen for a project's URL. */
export default function ProjectDetailScreen() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return <ProjectDetailPage projectId={id} />
}
