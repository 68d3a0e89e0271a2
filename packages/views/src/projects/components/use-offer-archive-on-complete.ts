import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project, ProjectStatus } from '@quorvel/core/types/project.ts'
import { toast } from 'sonner'
import { useArchiveProjects } from './use-archive-projects.tsx'

/**
 * Returns a function to call after a project's status has changed. If the project was completed, a toast offers to
 * archive it. Archiving asks no further question, because the list that would render the dialog may no longer contain
 * the project.
 */
export function useOfferArchiveOnComplete(): (project: Project, nextStatus: ProjectStatus) => void {
  const { t } = useT('projects')
  const { requestArchive } = useArchiveProjects()
  return (project, nextStatus) => {
    if (nextStatus !== 'completed' || project.status === 'completed' || project.archived_at) return
    toast.success(
      t(($) => $.archive.toast_completed, { name: project.title }),
      {
        action: {
          label: t(($) => $.page.archive),
          onClick: () => void requestArchive([{ ...project, status: 'completed' }], { immediate: true }),
        },
      },
    )
  }
}
