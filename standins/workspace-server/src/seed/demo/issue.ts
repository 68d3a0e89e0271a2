import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import type { LabelKey, ProjectKey, PropertyKey } from './catalog.ts'
import type { ActorKey, AgentKey, PersonKey } from './people.ts'

/** What someone said, and how many hours ago. `answers` is the place of an earlier comment in the same list. */
export interface DemoComment {
  ago: number
  by: PersonKey | AgentKey
  text: string
  answers?: number
  /** Ends the thread that it is in. */
  settles?: boolean
  /** Said to the agent that is at work on it. */
  steers?: boolean
}

/** Names after an @ become mentions, and the history between creation and the last status is made up to fit. */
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
  /** In days from today. */
  start?: number
  due?: number
  under?: number
  stage?: number
  waitsFor?: number[]
  sameAs?: number
  /** Who wants to hear of it without having to do with it. */
  followed?: PersonKey
  properties?: Partial<Record<PropertyKey, unknown>>
  talk?: DemoComment[]
  /** When its agent took it up, how long that takes, both in hours, and what it says in the end. Some are still at it. */
  run?: { ago: number; takes?: number; reply: string }
}
