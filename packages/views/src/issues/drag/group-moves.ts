import type { Issue } from '@quorvel/core/types/issue.ts'
import { type BoardGroup, isProjectGroup, isPropertyGroup, isStatusGroup } from '../grouping/board-group.ts'
import { optionOf } from '../grouping/group-ids.ts'
import type { MovePatch } from './move-updates.ts'
import type { DropColumn } from './plan-drop.ts'

/**
 * Whether the issue has the column's value. False for a deleted option: such an issue is in the column "no value",
 * and dropping it there removes the option.
 */
export function issueMatchesGroup(issue: Issue, group: BoardGroup): boolean {
  if (isStatusGroup(group)) return issue.status === group.status
  if (isPropertyGroup(group)) return optionOf(issue, group.propertyId) === group.propertyOptionId
  if (isProjectGroup(group)) return (issue.project_id ?? null) === group.projectId
  return (issue.assignee_type ?? null) === group.assigneeType && (issue.assignee_id ?? null) === group.assigneeId
}

/** Returns the fields that change when an issue is moved to the column. */
function groupPatch(group: BoardGroup, issue?: Issue): Omit<MovePatch, 'position'> {
  if (isStatusGroup(group)) return issue?.status === group.status ? {} : { status: group.status }
  if (isPropertyGroup(group)) return {}
  if (isProjectGroup(group)) return { project_id: group.projectId }
  return { assignee_type: group.assigneeType, assignee_id: group.assigneeId }
}

export const getMoveUpdates = (group: BoardGroup, position: number, issue?: Issue): MovePatch => ({
  ...groupPatch(group, issue),
  position,
})

/** Converts a board's column or a list's section to the type that `planDrop` uses. */
export const dropColumnOf = (group: BoardGroup): DropColumn => ({
  matches: (issue) => issueMatchesGroup(issue, group),
  patch: (issue) => groupPatch(group, issue),
  ...(isStatusGroup(group) && { status: group.status }),
  ...(isPropertyGroup(group) && { property: { propertyId: group.propertyId, optionId: group.propertyOptionId } }),
})
