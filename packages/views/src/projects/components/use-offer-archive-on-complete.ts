import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project, ProjectStatus } from '@quorvel/core/types/project.ts'
import { toast } from 'sonner'
import { useArchiveProjects } from './use-archive-projects.tsx'

/**
 * A completed project is mostly one to set aside. Whoever changes a status calls this right after. There is no dialog on this way: the
 * project may have left the list that it would stand in.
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
