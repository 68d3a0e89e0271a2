import { api } from '@quorvel/core/api/client.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

const AT_ONCE = 8

/** The table's own first, in its order, then those that it has not read. Fewer than asked for when some are gone. */
export async function loadSelectedIssues(selectedIds: ReadonlySet<string>, loaded: readonly Issue[]): Promise<Issue[]> {
  const issues = loaded.filter(({ id }) => selectedIds.has(id))
  const held = new Set(issues.map(({ id }) => id))
  const missing = [...selectedIds].filter((id) => !held.has(id))
  for (let from = 0; from < missing.length; from += AT_ONCE) {
    // A few at a time: the selection can be long.
    const answers = await Promise.allSettled(missing.slice(from, from + AT_ONCE).map((id) => api.getIssue(id)))
    for (const answer of answers) if (answer.status === 'fulfilled') issues.push(answer.value)
  }
  return issues
}
