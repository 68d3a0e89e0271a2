import type { ActorRef, ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'

/** The initial values of an issue that is created in a column, section or lane. */
export type CreateDefaults = Partial<
  Pick<Issue, 'status' | 'project_id' | 'assignee_type' | 'assignee_id' | 'parent_issue_id'>
>

interface GroupFields {
  id: string
  /** The name of the group. For a status, this is its key, because headings look up the name themselves. */
  title: string
  /** The number of issues according to the server, including those that haven't been loaded. */
  totalCount?: number
  createData?: CreateDefaults
}

export interface StatusGroup extends GroupFields {
  status: string
}
export interface PropertyGroup extends GroupFields {
  propertyId: string
  /** Null for issues without a value. */
  propertyOptionId: string | null
  propertyOptionColor?: string
}
export interface ProjectGroup extends GroupFields {
  projectId: string | null
  /** Null for issues without a project, and for a project that the user can't see. */
  project: Project | null
}
export interface AssigneeGroup extends GroupFields {
  assigneeType: ActorType | null
  assigneeId: string | null
}

/** A column of a board, or a section of a list. */
export type BoardGroup = StatusGroup | PropertyGroup | ProjectGroup | AssigneeGroup

export const isStatusGroup = (group: BoardGroup): group is StatusGroup => 'status' in group
export const isPropertyGroup = (group: BoardGroup): group is PropertyGroup => 'propertyId' in group
export const isProjectGroup = (group: BoardGroup): group is ProjectGroup => 'projectId' in group

export const groupActor = ({ assigneeType, assigneeId }: AssigneeGroup): ActorRef | null =>
  assigneeType && assigneeId ? { type: assigneeType, id: assigneeId } : null

/** The ids of the issues in each column, in display order, by the column's id. Visible columns without issues have an empty list. */
export type ColumnMap = Readonly<Record<string, readonly string[]>>

/** The issues of a view by id. It is replaced by a new object whenever an issue changes. */
export type IssueMap = Pick<ReadonlyMap<string, Issue>, 'get'>
