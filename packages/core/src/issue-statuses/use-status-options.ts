import { useMemo } from 'react'
import {
  BUILT_IN_STATUS_CATEGORY,
  BUILT_IN_STATUS_ORDER,
  normalizeIssueStatusCategory,
  STATUS_ORDER,
} from '../issues/status-category.ts'
import type { IssueStatusCategory } from '../types/issue.ts'
import { issueStatusColor } from './status-catalog.ts'
import { useIssueStatuses } from './use-issue-statuses.ts'
import { useStatusLabel } from './use-status-label.ts'

/** An option in status pickers. */
export interface StatusOption {
  key: string
  category: IssueStatusCategory
  label: string
  color: string | null
  icon?: string | null
}

const NO_ARCHIVED_STATUS_KEYS: readonly string[] = []

/**
 * All statuses of a workspace. Archived ones are included only if their key is passed, for example because a filter
 * still uses them.
 */
export function useStatusOptions(ws: string, includeArchivedKeys = NO_ARCHIVED_STATUS_KEYS): StatusOption[] {
  const { statuses } = useIssueStatuses(ws)
  const labelOf = useStatusLabel(ws)
  return useMemo(
    () =>
      STATUS_ORDER.flatMap((category): StatusOption[] => {
        const entries = statuses.filter(
          (entry) =>
            normalizeIssueStatusCategory(entry.category) === category &&
            (!entry.archived_at || includeArchivedKeys.includes(entry.key)),
        )
        if (entries.length > 0)
          return entries.map((entry) => ({
            key: entry.key,
            category,
            label: labelOf(entry.key),
            color: issueStatusColor(entry),
            icon: entry.icon,
          }))
        // Shows the built-in statuses until the workspace's own have loaded.
        const builtIn = BUILT_IN_STATUS_ORDER.filter((key) => BUILT_IN_STATUS_CATEGORY[key] === category)
        return builtIn.map((key) => ({ key, category, label: labelOf(key), color: null }))
      }),
    [statuses, labelOf, includeArchivedKeys],
  )
}
