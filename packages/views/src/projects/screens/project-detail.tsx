import { parseTabSubject } from '@quorvel/core/paths/tab-subject.ts'
import { useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { ProjectDetailPage } from '../detail/project-detail-page.tsx'

/** The screen for a project's URL. */
export default function ProjectDetailScreen() {
  const subject = parseTabSubject(useNavigation().pathname)
  const [id, setId] = useState('')
  // During navigation, the URL changes to the next page before this one unmounts. Keep the last project until then.
  if (subject.kind === 'project' && subject.id !== id) setId(subject.id)
  return id && <ProjectDetailPage projectId={id} />
}
