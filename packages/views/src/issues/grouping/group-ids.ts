import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

/** The ids of groups. Those of assignees and projects must equal the keys that the server uses for its groups. */
export const statusGroupId = (status: string) => `status:${status}`
export const propertyGroupId = (propertyId: string, optionId: string | null) =>
  `property:${propertyId}:${optionId ?? 'none'}`
export const projectGroupId = (projectId: string | null | undefined) => `project:${projectId ?? 'none'}`
export const UNASSIGNED_GROUP_ID = 'assignee:unassigned'
export const assigneeGroupId = (type: string | null | undefined, id: string | null | undefined) =>
  type && id ? `assignee:${type}:${id}` : UNASSIGNED_GROUP_ID

/**
 * Returns the selected option of a single-choice property. Returns null for properties with several values, because an issue can't be in
 * several columns.
 */
export function optionOf({ properties }: Issue, propertyId: string): string | null {
  const value = properties?.[propertyId]
  return typeof value === 'string' ? value : null
}

/**
 * Returns the id of the group that contains the issue. With `knownOptionIds`, issues with a deleted option are in the group without a
 * value.
 */
export function getIssueGroupId(issue: Issue, grouping: string, knownOptionIds?: ReadonlySet<string>): string {
  if (grouping === 'status') return statusGroupId(issue.status)
  if (grouping === 'project') return projectGroupId(issue.project_id)
  const propertyId = propertyIdFromViewKey(grouping)
  if (propertyId === null) return assigneeGroupId(issue.assignee_type, issue.assignee_id)
  const option = optionOf(issue, propertyId)
  return propertyGroupId(propertyId, option !== null && knownOptionIds?.has(option) === false ? null : option)
}
