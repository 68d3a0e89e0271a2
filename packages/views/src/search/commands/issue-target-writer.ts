import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useBatchUpdateIssues } from '@quorvel/core/issues/mutations/batch-update-issues.ts'
import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { toast } from 'sonner'
import { confirmOrWrite } from '../../issues/actions/confirm-or-write.ts'
import { useRunRules } from '../../issues/actions/use-run-rules.ts'
import type { LabelOperation } from '../../issues/batch/use-batch-label-rows.ts'
import { useBatchResultToast } from '../../issues/batch/use-batch-result-toast.tsx'
import { useHoldRows } from '../../popups/held-rows.ts'
import { type IssueTarget, targetIssues } from './issue-target.ts'

interface IssueTargetWriter {
  issues: readonly Issue[]
  apply: (updates: IssueUpdate) => void
  /** Pass null for both to remove the assignee. */
  assign: (assigneeType: 'member' | 'agent' | 'squad' | null, assigneeId: string | null) => void
  /** Changes the labels of several selected issues at once. Resolves to whether all of them have changed. */
  applyLabels: (labels: LabelOperation, successMessage: string) => Promise<boolean>
}

/**
 * Applies the changes that the user selects in the palette. Shows a toast with the result, because the palette closes before the request
 * ends.
 */
export function useIssueTargetWriter(target: IssueTarget): IssueTargetWriter {
  useHoldRows(true)
  const { t } = useT('issues')
  const rules = useRunRules()
  const failureText = useFailureText()
  // Uses `mutateAsync`, because the callbacks of `mutate` are not called after the component has unmounted.
  const { mutateAsync: update } = useUpdateIssue()
  const { mutateAsync: updateAll } = useBatchUpdateIssues()
  const { report, reportError } = useBatchResultToast()
  const issues = targetIssues(target)

  const writeOne = async (id: string, updates: IssueUpdate) => {
    try {
      await update({ ...updates, id })
    } catch (error) {
      toast.error(
        errorCode(error) === 'revision_conflict'
          ? t(($) => $.revision.conflict)
          : failureText(
              error,
              t(($) => $.detail.update_failed),
            ),
      )
    }
  }
  const writeAll = async (updates: IssueUpdate, labels?: LabelOperation, successMessage?: string) => {
    const ids = issues.map(({ id }) => id)
    try {
      const answer = await updateAll({ ids, updates, ...(labels && { labels }) })
      return report(answer, ids.length, successMessage === undefined ? {} : { successMessage })
    } catch (error) {
      reportError(error)
      return false
    }
  }
  const apply = (updates: IssueUpdate) =>
    confirmOrWrite(issues, updates, rules, (confirmed) =>
      target.kind === 'batch' ? writeAll(confirmed) : writeOne(target.issue.id, confirmed),
    )
  return {
    issues,
    apply,
    assign: (assignee_type, assignee_id) => apply({ assignee_type, assignee_id }),
    applyLabels: (labels, successMessage) => writeAll({}, labels, successMessage),
  }
}
