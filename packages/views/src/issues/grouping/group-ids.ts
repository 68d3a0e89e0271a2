import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

/** Assignee and project ids are the server's own keys of these groups. */
export const statusGroupId = (status: string) => `status:${status}`
export const propertyGroupId = (propertyId: string, optionId: string | null) =>
  `property:${propertyId}:${optionId ?? 'none'}`
export const projectGroupId = (projectId: string | null | undefined) => `project:${projectId ?? 'none'}`
export const UNASSIGNED_GROUP_ID = 'assignee:unassigned'
export const assigneeGroupId = (type: string | null | undefined, id: string | null | undefined) =>
  type && id ? `assignee:${type}:${id}` : UNASSIGNED_GROUP_ID

/** The option that an issue has chosen. A property of several values has none that a column could stand for. */
export function optionOf({ properties }: Issue, propertyId: string): string | null {
  const value = properties?.[propertyId]
  return typeof value === 'string' ? value : null
}

/** `knownOptionIds` puts issues whose option was removed from the property beside those without a value. */
export function getIssueGroupId(issue: Issue, grouping: string, knownOptionIds?: ReadonlySet<string>): string {
  if (grouping === 'status') return statusGroupId(issue.status)
  if (grouping === 'project') return projectGroupId(issue.project_id)
  const propertyId = propertyIdFromViewKey(grouping)
  if (propertyId === null) return assigneeGroupId(issue.assignee_type, issue.assignee_id)
  const option = optionOf(issue, propertyId)
  return propertyGroupId(propertyId, option !== null && knownOptionIds?.has(option) === false ? null : option)
}
