import { api } from '@quorvel/core/api/client.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

const AT_ONCE = 8

/** Returns the loaded issues in table order, followed by those that had to be fetched. Deleted issues are missing. */
export async function loadSelectedIssues(selectedIds: ReadonlySet<string>, loaded: readonly Issue[]): Promise<Issue[]> {
  const issues = loaded.filter(({ id }) => selectedIds.has(id))
  const held = new Set(issues.map(({ id }) => id))
  const missing = [...selectedIds].filter((id) => !held.has(id))
  for (let from = 0; from < missing.length; from += AT_ONCE) {
    // Limits the number of parallel requests, because the selection can be long.
    const answers = await Promise.allSettled(missing.slice(from, from + AT_ONCE).map((id) => api.getIssue(id)))
    for (const answer of answers) if (answer.status === 'fulfilled') issues.push(answer.value)
  }
  return issues
}
