/*
 * Provides the function through which an issue's fields are changed. The values it needs are put
 * in a ref after each render, so the returned function keeps its identity and still works with the
 * latest ones. Each call hands the fields to `confirmOrWrite`, whose callback passes the updates
 * it is given to the surface's `updateIssue`.
 */
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useEffect, useMemo, useRef } from 'react'
import { confirmOrWrite } from '../actions/confirm-or-write.ts'
import { useRunRules } from '../actions/use-run-rules.ts'
import { type IssueWriteOptions, useIssueSurfaceActionsOptional } from '../surface/context/surface-actions.tsx'

export type UpdateIssueFields = (
  fields: IssueUpdate,
  callbacks?: Pick<IssueWriteOptions, 'onSuccess' | 'onError' | 'onSettled'>,
) => void

/**
 * Returns a stable function that updates the issue. It asks for confirmation before changes that start an agent, and
 * shows failures in a toast.
 */
export function useUpdateIssueFields(issue: Issue): UpdateIssueFields {
  const { t } = useT('issues')
  const errorMessage = t(($) => $.detail.update_failed)
  const updateIssue = useIssueSurfaceActionsOptional()?.updateIssue
  const rules = useRunRules()
  const latest = useRef({ issue, updateIssue, rules, errorMessage })
  useEffect(() => {
    latest.current = { issue, updateIssue, rules, errorMessage }
  })
  return useMemo(
    () => (fields, callbacks) => {
      // Read once per call, so that a confirmation answered later still writes to the issue for
      // which it was asked, even if the component shows another by then.
      const now = latest.current
      confirmOrWrite([now.issue], fields, now.rules, (updates) =>
        now.updateIssue?.(now.issue.id, updates, { ...callbacks, errorMessage: now.errorMessage }),
      )
    },
    [],
  )
}
