import { ApiError } from '../../api/api-error.ts'
import { isRecord } from '../../lib/is-record.ts'
import type { Issue } from '../../types/issue.ts'

export type NamedIssue = Pick<Issue, 'id' | 'identifier' | 'title'>

/** The existing issue, if the server refused a new one as its duplicate. */
export function duplicateIssueOf(error: unknown): NamedIssue | null {
  const body = error instanceof ApiError && error.status === 409 && isRecord(error.body) ? error.body : {}
  const { issue } = body
  const isNamed = isRecord(issue) && ['id', 'identifier', 'title'].every((field) => typeof issue[field] === 'string')
  return isNamed ? (issue as unknown as NamedIssue) : null
}
