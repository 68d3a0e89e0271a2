import { z } from 'zod'
import { ApiError } from '../api/api-error.ts'

const inUseErrorSchema = z.object({ code: z.literal('issue_status_in_use'), issue_count: z.number().int().positive() })

/** How many issues still have a status that the server refused to archive. Null for any other failure. */
export function issueStatusArchiveConflictCount(error: unknown): number | null {
  if (!(error instanceof ApiError) || error.status !== 409) return null
  return inUseErrorSchema.safeParse(error.body).data?.issue_count ?? null
}
