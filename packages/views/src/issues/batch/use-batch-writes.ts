import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useBatchUpdateIssues } from '@quorvel/core/issues/mutations/batch-update-issues.ts'
import { useBatchDeleteIssues } from '@quorvel/core/issues/mutations/delete-issues.ts'
import { issueWriteMutationKey } from '@quorvel/core/issues/keys.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsMutating } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { useModalStore } from '../../modals/modal-store.ts'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { batchRunConfirmIntent } from '../actions/run-confirm-intent.ts'
import type { Assignment } from '../pickers/assignee-options.tsx'
import { useIssueSurfaceSelectionApi } from '../surface/context/selection.tsx'
import { useIssueSurfaceActionsOptional } from '../surface/context/surface-actions.tsx'
import type { PropertyOperation } from './batch-menu-items.tsx'
import type { LabelOperation } from './use-batch-label-rows.ts'
import { useBatchResultToast } from './use-batch-result-toast.tsx'

interface WriteOptions {
  labels?: LabelOperation
  properties?: PropertyOperation
  /** Shows no message on success, and keeps the selection. */
  isQuiet?: boolean
}

/** Returns functions that change or delete the selected issues. Each sends a single request and shows its result in a toast. */
export function useBatchWrites(issues: readonly Issue[], clearSelectionOnApply: boolean) {
  const { t } = useT('issues')
  const showFailure = useFailureToast()
  const surface = useIssueSurfaceActionsOptional()
  const selection = useIssueSurfaceSelectionApi()
  const { mutateAsync: updateAll } = useBatchUpdateIssues()
  const { mutateAsync: deleteAll } = useBatchDeleteIssues()
  const { report, reportError } = useBatchResultToast()
  const writing = useIsMutating({ mutationKey: issueWriteMutationKey(useWorkspaceId()) })
  const [isDeleting, setDeleting] = useState(false)
  const ids = issues.map(({ id }) => id)

  /** Resolves to whether the change was applied to all issues. */
  const write = async (updates: IssueUpdate, { isQuiet = false, ...operation }: WriteOptions = {}) => {
    try {
      const answer = await (surface
        ? surface.batchUpdate(ids, updates, operation)
        : updateAll({ ids, updates, ...operation }))
      const isApplied = report(answer, ids.length, {
        ...(isQuiet && { successMessage: null }),
        onSelectSkipped(skipped) {
          selection.getState().clear()
          selection.getState().select(skipped)
        },
      })
      if (isApplied && clearSelectionOnApply && !isQuiet) selection.getState().clear()
      return isApplied
    } catch (error) {
      reportError(error)
      return false
    }
  }

  return {
    isBusy: writing > 0 || isDeleting,
    write,
    /** Changes the assignee. If that would start agents, asks for confirmation first. Issues in the backlog don't start any. */
    assign: (assignment: Assignment) => {
      const intent = batchRunConfirmIntent(issues, assignment)
      if (!intent) return void write(assignment)
      return useModalStore.getState().open('issue-run-confirm', {
        ...intent,
        ...(clearSelectionOnApply && { onApplied: selection.getState().clear }),
      })
    },
    /** The server skips issues that the user may not delete or that were changed in the meantime. */
    remove: async () => {
      setDeleting(true)
      try {
        const { deleted } = await (surface ? surface.batchDelete(ids) : deleteAll(ids))
        if (deleted < ids.length) {
          toast.warning(t(($) => $.batch.delete_partial, { deleted, count: ids.length }))
          return
        }
        selection.getState().clear()
        toast.success(t(($) => $.batch.delete_success, { count: ids.length }))
      } catch (error) {
        showFailure(
          error,
          t(($) => $.batch.delete_failed),
        )
      } finally {
        setDeleting(false)
      }
    },
  }
}
