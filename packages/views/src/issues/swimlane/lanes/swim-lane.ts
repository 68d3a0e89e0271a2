import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { CreateDefaults } from '../../grouping/board-group.ts'

/** A lane of the swimlane view, with the issues of one parent, project or assignee. */
export interface SwimLane {
  /** The grouping and the raw id, joined by ":". */
  key: string
  /**
   * The id of the parent, project or assignee. The order in which users arrange the lanes is stored as a list of these.
   */
  rawId: string
  /** Whether the lane always comes first and can't be dragged. */
  isPinned: boolean
  /**
   * Whether the lane contains the issues with unavailable parents. Issues can't be dragged into or out of this lane.
   */
  isOrphan: boolean
  title: string
  /** The identifier of the parent issue. Empty in other groupings. */
  identifier: string
  parentIssue: Pick<Issue, 'id' | 'identifier' | 'status' | 'status_category'> | null
  project: Project | null
  actor: ActorRef | null
  matches: (issue: Issue) => boolean
  /** The fields that an issue gets when it is dragged into the lane or created in it. */
  moveUpdates: Omit<CreateDefaults, 'status'>
  /** The server's count of issues in the lane. */
  total?: number
  /** The server's key for each cell of the lane, by status. */
  serverCellKeys?: ReadonlyMap<string, string>
}

/** The raw id of the lane for issues without a parent, project or assignee. */
export const NONE_LANE_ID = '(none)'
/** The raw id of the lane for issues whose parent is unavailable. */
export const ORPHAN_LANE_ID = '(other)'
