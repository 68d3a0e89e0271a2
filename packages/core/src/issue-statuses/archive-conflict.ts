import { z } from 'zod'
import { hasStatus } from '../api/api-error.ts'

const inUseErrorSchema = z.object({ code: z.literal('issue_status_in_use'), issue_count: z.number().int().positive() })

/**
 * The number of issues that have the status, if that is why the server refused to archive it. Null for any other error.
 */
export function issueStatusArchiveConflictCount(error: unknown): number | null {
  if (!hasStatus(error, 409)) return null
  return inUseErrorSchema.safeParse(error.body).data?.issue_count ?? null
}
