import { isBuiltInIssueStatus } from '@quorvel/core/issues/status-category.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { PRIORITY_CONFIG } from './glyphs/priority-config.ts'

/** For plain functions that are given a `t` of "issues". A priority that this version doesn't know shows as the server sent it. */
export const priorityLabel = (priority: string, t: Lookup): string =>
  Object.hasOwn(PRIORITY_CONFIG, priority) ? t(($) => $.priority[priority]) : priority

/** `resolveLabel` also knows the workspace's own statuses. Without it they show their key. */
export function statusLabel(status: string, t: Lookup, resolveLabel?: (status: string) => string): string {
  if (resolveLabel) return resolveLabel(status)
  return isBuiltInIssueStatus(status) ? t(($) => $.status[status]) : status
}
