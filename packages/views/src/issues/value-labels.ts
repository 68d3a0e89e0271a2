import { isBuiltInIssueStatus } from '@quorvel/core/issues/status-category.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { PRIORITY_CONFIG } from './glyphs/priority-config.ts'

/** Label of a priority. Returns an unknown priority unchanged. `t` must belong to the namespace "issues". */
export const priorityLabel = (priority: string, t: Lookup): string =>
  Object.hasOwn(PRIORITY_CONFIG, priority) ? t(($) => $.priority[priority]) : priority

/**
 * Label of a status. `resolveLabel` returns the names of the workspace's own statuses. Without it, these are shown by
 * their key.
 */
export function statusLabel(status: string, t: Lookup, resolveLabel?: (status: string) => string): string {
  if (resolveLabel) return resolveLabel(status)
  return isBuiltInIssueStatus(status) ? t(($) => $.status[status]) : status
}
