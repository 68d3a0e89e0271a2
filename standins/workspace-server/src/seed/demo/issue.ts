import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import type { LabelKey, ProjectKey, PropertyKey } from './catalog.ts'
import type { ActorKey, AgentKey, PersonKey } from './people.ts'

/** A comment and how many hours ago it was written. `answers` is the index of an earlier comment in the same list. */
export interface DemoComment {
  ago: number
  by: PersonKey | AgentKey
  text: string
  answers?: number
  /** Marks the thread as resolved. */
  settles?: boolean
  /** Whether the comment was sent to the agent's active run. */
  steers?: boolean
}

/** An issue of the demonstration. Names after "@" become mentions. Its status changes between creation and now are generated. */
export interface DemoIssue {
  number: number
  title: string
  text?: string
  status: string
  by: PersonKey
  to?: ActorKey
  priority?: IssuePriority
  project?: ProjectKey
  labels?: LabelKey[]
  /** The start date, as a number of days from today. `due` has the same format. */
  start?: number
  due?: number
  under?: number
  stage?: number
  waitsFor?: number[]
  sameAs?: number
  /** Somebody who follows the issue without any other role in it. */
  followed?: PersonKey
  properties?: Partial<Record<PropertyKey, unknown>>
  talk?: DemoComment[]
  /**
   * The agent's run: when it started and how long it took, both in hours, and its last comment. Without `takes` it
   * is still active.
   */
  run?: { ago: number; takes?: number; reply: string }
}
