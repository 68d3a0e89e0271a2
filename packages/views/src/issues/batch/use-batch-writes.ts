import type { BatchUpdateIssuesResult, IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useBatchUpdateIssues } from '@quorvel/core/issues/mutations/batch-update-issues.ts'
import { useBatchDeleteIssues } from '@quorvel/core/issues/mutations/delete-issues.ts'
import { issueWriteMutationKey } from '@quorvel/core/issues/keys.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsMutating } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { confirmOrWrite } from '../actions/confirm-or-write.ts'
import { useRunRules } from '../actions/use-run-rules.ts'
import { useIssueSurfaceSelectionApi } from '../surface/context/selection.tsx'
import { useIssueSurfaceActionsOptional } from '../surface/context/surface-actions.tsx'
import type { PropertyOperation } from './batch-menu-items.tsx'
import type { LabelOperation } from './use-batch-label-rows.ts'
import { mergeResults, useBatchResultToast } from './use-batch-result-toast.tsx'

interface WriteOptions {
  labels?: LabelOperation
  properties?: PropertyOperation
  /** Shows no message on success, and keeps the selection. */
  isQuiet?: boolean
}

/** Returns functions that change or delete the selected issues. Each shows its result in a single toast. */
export function useBatchWrites(issues: readonly Issue[], clearSelectionOnApply: boolean) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const showFailure = useFailureToast()
  const surface = useIssueSurfaceActionsOptional()
  const selection = useIssueSurfaceSelectionApi()
  const { mutateAsync: updateAll } = useBatchUpdateIssues()
  const { mutateAsync: deleteAll } = useBatchDeleteIssues()
  const { report, reportError } = useBatchResultToast()
  const writing = useIsMutating({ mutationKey: issueWriteMutationKey(ws) })
  const [isDeleting, setDeleting] = useState(false)
  const rules = useRunRules()
  const ids = issues.map(({ id }) => id)

  const send = (changed: string[], updates: IssueUpdate, operation: Omit<WriteOptions, 'isQuiet'>) =>
    surface ? surface.batchUpdate(changed, updates, operation) : updateAll({ ids: changed, updates, ...operation })

  /** Resolves to whether the change was applied to all issues. */
  const reported = async (change: () => Promise<BatchUpdateIssuesResult>, count: number, isQuiet = false) => {
    try {
      const isApplied = report(await change(), count, {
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

  const write = (updates: IssueUpdate, { isQuiet, ...operation }: WriteOptions = {}) =>
    reported(() => send(ids, updates, operation), ids.length, isQuiet)

  return {
    isBusy: writing > 0 || isDeleting,
    write,
    /** Sets a custom property to a value for each issue, by issue id. Issues with the same value share a request. */
    writeValues: (propertyId: string, values: ReadonlyMap<string, unknown>) => {
      const groups = [...Map.groupBy(values, ([, value]) => JSON.stringify(value ?? null)).values()]
      const sendGroup = (group: [issueId: string, value: unknown][]) => {
        const value = group[0]![1] ?? null
        const properties = value === null ? { unset: [propertyId] } : { set: { [propertyId]: value } }
        return send(
          group.map(([id]) => id),
          {},
          { properties },
        )
      }
      return reported(async () => mergeResults(await Promise.all(groups.map(sendGroup))), values.size)
    },
    /** Changes the status or assignee. Asks first if that starts agents, or assigns the issues to somebody else. */
    move: (updates: Pick<IssueUpdate, 'status' | 'assignee_type' | 'assignee_id'>) =>
      confirmOrWrite(issues, updates, rules, write, clearSelectionOnApply ? selection.getState().clear : undefined),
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
