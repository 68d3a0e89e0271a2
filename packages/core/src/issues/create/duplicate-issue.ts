import { z } from 'zod'
import { hasStatus } from '../../api/api-error.ts'
import { parseWithFallback } from '../../api/parse.ts'

const DuplicateIssueErrorBodySchema = z.object({
  issue: z.object({ id: z.string(), identifier: z.string(), title: z.string() }),
})

export type NamedIssue = z.infer<typeof DuplicateIssueErrorBodySchema>['issue']

/** The existing issue, if the server refused a new one as its duplicate. */
export function duplicateIssueOf(error: unknown): NamedIssue | null {
  if (!hasStatus(error, 409)) return null
  const endpoint = 'POST /api/issues (active_duplicate_issue)'
  return parseWithFallback(error.body, DuplicateIssueErrorBodySchema, null, { endpoint })?.issue ?? null
}
