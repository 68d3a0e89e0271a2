/*
 * Defines which properties may be left out of the sidebar and when one counts as set.
 */
import type { Issue } from '@quorvel/core/types/issue.ts'

/** Properties that are hidden while empty, in menu order. */
export const OPTIONAL_PROP_KEYS = ['priority', 'project', 'labels', 'due_date', 'start_date', 'stage'] as const
export type OptionalPropKey = (typeof OPTIONAL_PROP_KEYS)[number]

export function isOptionalPropSet(issue: Issue, key: OptionalPropKey, attachedLabelsCount: number): boolean {
  // Stage is tested by its type, so that stage 0 counts as set.
  switch (key) {
    case 'priority':
      return issue.priority !== 'none'
    case 'stage':
      return typeof issue.stage === 'number'
    case 'labels':
      return attachedLabelsCount > 0
    default:
      return Boolean(issue[key === 'project' ? 'project_id' : key])
  }
}
