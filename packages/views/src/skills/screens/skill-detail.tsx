import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { SkillDetailPage } from '../detail/skill-detail-page.tsx'

/** Route component for a skill's page. */
export default function SkillDetailScreen() {
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return <SkillDetailPage key={id} skillId={id} />
}
