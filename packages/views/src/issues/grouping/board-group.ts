import type { ActorRef, ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'

/** What a new issue starts with when it is created inside a column, a section or a lane. */
export type CreateDefaults = Partial<
  Pick<Issue, 'status' | 'project_id' | 'assignee_type' | 'assignee_id' | 'parent_issue_id'>
>

interface GroupFields {
  id: string
  /** A status group carries its key; headings show the catalog's name for it. */
  title: string
  /** Issues that the server counts in it, loaded or not. */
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
  /** Also null for a project that the reader can't see. */
  project: Project | null
}
export interface AssigneeGroup extends GroupFields {
  assigneeType: ActorType | null
  assigneeId: string | null
}

/** One column of a board, or one section of a list. */
export type BoardGroup = StatusGroup | PropertyGroup | ProjectGroup | AssigneeGroup

export const isStatusGroup = (group: BoardGroup): group is StatusGroup => 'status' in group
export const isPropertyGroup = (group: BoardGroup): group is PropertyGroup => 'propertyId' in group
export const isProjectGroup = (group: BoardGroup): group is ProjectGroup => 'projectId' in group

export const groupActor = ({ assigneeType, assigneeId }: AssigneeGroup): ActorRef | null =>
  assigneeType && assigneeId ? { type: assigneeType, id: assigneeId } : null

/** Which issues stand in each column, from top to bottom, by the column's id. Every column that is shown has a list. */
export type ColumnMap = Readonly<Record<string, readonly string[]>>

/** The issues of a view by their ids. Another one whenever one of them has changed. */
export type IssueMap = Pick<ReadonlyMap<string, Issue>, 'get'>
