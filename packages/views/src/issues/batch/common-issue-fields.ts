import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Issue, IssuePriority } from '@quorvel/core/types/issue.ts'

export interface CommonIssueFields {
  status: string | undefined
  priority: IssuePriority | undefined
  /** Null if none of the issues is assigned, undefined if their assignees differ. */
  assignee: ActorRef | null | undefined
}

/** Returns the value that all issues have in common, or undefined. Arrays are compared by their elements. */
export function sharedValue<Value>(issues: readonly Issue[], valueOf: (issue: Issue) => Value): Value | undefined {
  const [first] = issues
  if (!first) return undefined
  const value = valueOf(first)
  return issues.every((issue) => isSameValue(value, valueOf(issue))) ? value : undefined
}

const assigneeOf = ({ assignee_type: type, assignee_id: id }: Issue): ActorRef | null =>
  type && id ? { type, id } : null

export const commonIssueFields = (issues: readonly Issue[]): CommonIssueFields => ({
  status: sharedValue(issues, ({ status }) => status),
  priority: sharedValue(issues, ({ priority }) => priority),
  assignee: sharedValue(issues, assigneeOf),
})
