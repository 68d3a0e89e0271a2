import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { runMutation } from '@quorvel/core/cache/run-mutation.ts'
import { type IssueUpdateInput, updateIssueOptions } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { refusedName } from '../../platform/refused-name.ts'
import type { IssueWriteOptions } from '../surface/context/surface-actions.tsx'

/** Changes one issue, and shows a toast when that fails. The callbacks are called even after the component has unmounted. */
export function useWriteIssue(): (input: IssueUpdateInput, options?: IssueWriteOptions) => Promise<void> {
  const ws = useWorkspaceId()
  const cache = useQueryClient()
  const { t } = useT('issues')
  const { t: tProjects } = useT('projects')
  const failureText = useFailureText()
  return useCallback(
    async (input, { onSuccess, onError, onSettled, errorMessage, typedTitle } = {}) => {
      try {
        const saved = await runMutation(cache, updateIssueOptions(cache, ws), input)
        onSuccess?.(saved)
      } catch (error) {
        const isConflict = errorCode(error) === 'revision_conflict'
        const fallback = errorMessage ?? tProjects(($) => $.detail.toast_move_issue_failed)
        const reason = isConflict ? t(($) => $.revision.conflict) : failureText(error, fallback)
        // A description is sent at each pause in typing, so the same failure must not fill the screen with toasts.
        toast.error(reason, typedTitle === undefined ? { id: reason } : refusedName(typedTitle))
        onError?.(error as Error)
      } finally {
        onSettled?.()
      }
    },
    [ws, cache, t, tProjects, failureText],
  )
}
