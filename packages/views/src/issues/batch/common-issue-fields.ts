import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Issue, IssuePriority } from '@quorvel/core/types/issue.ts'

export interface CommonIssueFields {
  status: string | undefined
  priority: IssuePriority | undefined
  /** Null if none of the issues is assigned, undefined if their assignees differ. */
  assignee: ActorRef | null | undefined
}

/** Returns the value that all records have in common, or undefined. Arrays are compared by their elements. */
export function sharedValue<One, Value>(records: readonly One[], valueOf: (record: One) => Value): Value | undefined {
  const [first] = records
  if (first === undefined) return undefined
  const value = valueOf(first)
  return records.every((record) => isSameValue(value, valueOf(record))) ? value : undefined
}

const assigneeOf = ({ assignee_type: type, assignee_id: id }: Issue): ActorRef | null =>
  type && id ? { type, id } : null

export const commonIssueFields = (issues: readonly Issue[]): CommonIssueFields => ({
  status: sharedValue(issues, ({ status }) => status),
  priority: sharedValue(issues, ({ priority }) => priority),
  assignee: sharedValue(issues, assigneeOf),
})
