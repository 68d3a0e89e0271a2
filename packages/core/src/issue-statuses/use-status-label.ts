import { useCallback } from 'react'
import { isBuiltInIssueStatus, isIssueStatusCategory } from '../issues/status-category.ts'
import { useT } from '../lib/use-t.ts'
import { useIssueStatuses } from './use-issue-statuses.ts'

/** What a status is called: built-in ones in the person's language, others as the workspace wrote them. */
export function useStatusLabel(ws: string): (status: string) => string {
  const { t } = useT('issues')
  const { entryOf } = useIssueStatuses(ws)
  return useCallback(
    (status) => {
      if (isBuiltInIssueStatus(status)) return t(($) => $.status[status])
      // Never an empty text, also before the catalog has arrived.
      return entryOf(status)?.name || (isIssueStatusCategory(status) ? t(($) => $.status_category[status]) : status)
    },
    [t, entryOf],
  )
}
