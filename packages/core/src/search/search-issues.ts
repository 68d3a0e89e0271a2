import { api } from '../api/client.ts'
import { SearchIssuesResponseSchema, type SearchParams } from '../api/endpoints/search.ts'
import { getLocalSearchIndex } from './local-index.ts'

/**
 * Issues in the order in which they fit the words: from the page's own index while it serves the workspace, else from the server. Fails
 * when the request does, or when it is aborted.
 */
export async function searchIssues({ signal, ...params }: SearchParams & { include_closed?: boolean }) {
  const found = SearchIssuesResponseSchema.safeParse(await getLocalSearchIndex().searchIssues(params, signal))
  signal?.throwIfAborted()
  return found.success ? found.data : api.searchIssues({ ...params, ...(signal && { signal }) })
}
