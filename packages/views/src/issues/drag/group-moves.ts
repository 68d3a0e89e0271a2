import type { Issue } from '@quorvel/core/types/issue.ts'
import { type BoardGroup, isProjectGroup, isPropertyGroup, isStatusGroup } from '../grouping/board-group.ts'
import { optionOf } from '../grouping/group-ids.ts'
import type { MovePatch } from './move-updates.ts'
import type { DropColumn } from './plan-drop.ts'

/** An issue whose option was removed stands in the column without a value and doesn't match it: dropped there, it loses the option. */
export function issueMatchesGroup(issue: Issue, group: BoardGroup): boolean {
  if (isStatusGroup(group)) return issue.status === group.status
  if (isPropertyGroup(group)) return optionOf(issue, group.propertyId) === group.propertyOptionId
  if (isProjectGroup(group)) return (issue.project_id ?? null) === group.projectId
  return (issue.assignee_type ?? null) === group.assigneeType && (issue.assignee_id ?? null) === group.assigneeId
}

/** The fields that a card takes on in a column. */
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

/** What a board's column or a list's section is for `planDrop`. */
export const dropColumnOf = (group: BoardGroup): DropColumn => ({
  matches: (issue) => issueMatchesGroup(issue, group),
  patch: (issue) => groupPatch(group, issue),
  ...(isStatusGroup(group) && { status: group.status }),
  ...(isPropertyGroup(group) && { property: { propertyId: group.propertyId, optionId: group.propertyOptionId } }),
})
