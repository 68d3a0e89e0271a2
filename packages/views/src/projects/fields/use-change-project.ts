import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useUpdateProject, type ProjectChange } from '@quorvel/core/projects/project-mutations.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'

/** Changes a project in place: at once, and back with the reason when the server refuses. */
export function useChangeProject(): (change: ProjectChange) => void {
  const { t } = useT('projects')
  const failureText = useFailureText()
  const { mutateAsync: update } = useUpdateProject()
  return useCallback(
    (change) => {
      update(change).catch((error: unknown) => {
        const otherwise = t(($) => $.page.update_failed)
        toast.error(failureText(error, otherwise))
      })
    },
    [update, failureText, t],
  )
}
