import { useT } from '@quorvel/core/lib/use-t.ts'
import { useRestoreProject } from '@quorvel/core/projects/project-mutations.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'

/** Returns a function that restores an archived project and shows the result in a toast. */
export function useRestoreProjects(): (project: Pick<Project, 'id' | 'title'>) => Promise<void> {
  const { t } = useT('projects')
  const report = useReportedChange()
  const { mutateAsync: restore } = useRestoreProject()
  return async ({ id, title }) => {
    if (await report(() => restore(id))) toast.success(t(($) => $.archive.toast_restored, { name: title }))
  }
}
