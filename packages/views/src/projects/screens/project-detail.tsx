import { useRecordProjectVisit } from '@quorvel/core/chat/use-record-visit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { parseTabSubject } from '@quorvel/core/paths/tab-subject.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectDetailOptions } from '@quorvel/core/projects/project-list.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { ProjectIssues } from '../../issues/screens/project-issues.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'

// placeholder: a project with its description, properties, resources and updates, beside its issues
export default function ProjectDetailScreen() {
  const subject = parseTabSubject(useNavigation().pathname)
  const [id, setId] = useState('')
  // The address speaks of the next page a moment before this one is gone.
  if (subject.kind === 'project' && subject.id !== id) setId(subject.id)
  const ws = useWorkspaceId()
  const { t } = useT('layout')
  const { data: project } = useQuery(projectDetailOptions(ws, id))
  useRecordProjectVisit(ws, project)
  return (
    <div className="flex h-full flex-col">
      {id && (
        <ProjectIssues
          projectId={id}
          title={project?.title ?? t(($) => $.nav.projects)}
          allowCreate={!project?.archived_at}
        />
      )}
    </div>
  )
}
