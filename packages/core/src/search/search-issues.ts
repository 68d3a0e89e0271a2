import { api } from '../api/client.ts'
import { SearchIssuesResponseSchema, type SearchParams } from '../api/endpoints/search.ts'
import { getLocalSearchIndex, withCurrentIdentifier } from './local-index.ts'

/**
 * Searches issues, sorted by relevance. Uses the local index if it is ready, else the server. Rejects if the request
 * fails or is aborted.
 */
export async function searchIssues({ signal, ...params }: SearchParams & { include_closed?: boolean }) {
  const found = SearchIssuesResponseSchema.safeParse(await getLocalSearchIndex().searchIssues(params, signal))
  signal?.throwIfAborted()
  if (!found.success) return api.searchIssues({ ...params, ...(signal && { signal }) })
  return { issues: found.data.issues.map(withCurrentIdentifier) }
}
