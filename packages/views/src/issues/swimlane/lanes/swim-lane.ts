import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { CreateDefaults } from '../../grouping/board-group.ts'

/** One row of the swimlanes: the issues of one parent, project or assignee. */
export interface SwimLane {
  /** The grouping, ":" and the raw id. */
  key: string
  /** The value that the lane stands for. People's own order of lanes is kept as a list of these. */
  rawId: string
  /** Stands before all others, where nobody can drag it away. */
  isPinned: boolean
  /** Holds the issues whose parent can't be shown. Nothing can be put into it or taken out of it. */
  isOrphan: boolean
  title: string
  /** Of the parent issue, else empty. */
  identifier: string
  parentIssue: Pick<Issue, 'id' | 'identifier' | 'status' | 'status_category'> | null
  project: Project | null
  actor: ActorRef | null
  matches: (issue: Issue) => boolean
  /** What an issue becomes by entering the lane, and what one created in it starts with. */
  moveUpdates: Omit<CreateDefaults, 'status'>
  /** What the server counts in it. */
  total?: number
  /** The server's name for the lane's cell of each status. */
  serverCellKeys?: ReadonlyMap<string, string>
}

/** The raw id of the issues without a value. */
export const NONE_LANE_ID = '(none)'
/** The raw id of the issues whose parent can't be shown. */
export const ORPHAN_LANE_ID = '(other)'
