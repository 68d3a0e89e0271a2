import { parseTabSubject } from '@quorvel/core/paths/tab-subject.ts'
import { useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { ProjectDetailPage } from '../detail/project-detail-page.tsx'

/** The page at a project's address. */
export default function ProjectDetailScreen() {
  const subject = parseTabSubject(useNavigation().pathname)
  const [id, setId] = useState('')
  // The address speaks of the next page a moment before this one is gone.
  if (subject.kind === 'project' && subject.id !== id) setId(subject.id)
  return id && <ProjectDetailPage projectId={id} />
}
