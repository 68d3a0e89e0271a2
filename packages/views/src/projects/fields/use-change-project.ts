import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useUpdateProject } from '@quorvel/core/projects/project-mutations.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useCallback } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { useOfferArchiveOnComplete } from '../components/use-offer-archive-on-complete.ts'
import type { ProjectPatch } from './project-badges.tsx'

/**
 * Returns a function that updates a project optimistically and shows an error if the server refuses. After completing
 * a project, the user is offered to archive it. The function is stable and takes the project, so that all rows of a
 * list can share it.
 */
export function useChangeProject(): (project: Project, patch: ProjectPatch) => void {
  const { t } = useT('projects')
  const showFailure = useFailureToast()
  const { mutateAsync: update } = useUpdateProject()
  const offerArchive = useLatest(useOfferArchiveOnComplete())
  return useCallback(
    (project, patch) => {
      update({ id: project.id, ...patch }).then(
        () => {
          if (patch.status) offerArchive.current(project, patch.status)
        },
        (error: unknown) => {
          const otherwise = t(($) => $.page.update_failed)
          showFailure(error, otherwise)
        },
      )
    },
    [update, showFailure, t, offerArchive],
  )
}
