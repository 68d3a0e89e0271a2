import { useCallback } from 'react'
import { isBuiltInIssueStatus, isIssueStatusCategory } from '../issues/status-category.ts'
import { useT } from '../lib/use-t.ts'
import { useIssueStatuses } from './use-issue-statuses.ts'

/** Returns a function for a status's name. Built-in names are translated, custom ones are shown as entered. */
export function useStatusLabel(ws: string): (status: string) => string {
  const { t } = useT('issues')
  const { entryOf } = useIssueStatuses(ws)
  return useCallback(
    (status) => {
      if (isBuiltInIssueStatus(status)) return t(($) => $.status[status])
      // Never empty, even before the catalog has loaded.
      return entryOf(status)?.name || (isIssueStatusCategory(status) ? t(($) => $.status_category[status]) : status)
    },
    [t, entryOf],
  )
}
