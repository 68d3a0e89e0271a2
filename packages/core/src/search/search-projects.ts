import { api } from '../api/client.ts'
import { SearchProjectsResponseSchema, type SearchParams } from '../api/endpoints/search.ts'
import { getLocalSearchIndex } from './local-index.ts'

/**
 * Searches projects, sorted by relevance. Uses the local index if it is ready, else the server. Rejects if the request
 * fails or is aborted.
 */
export async function searchProjects({
  signal,
  ...params
}: SearchParams & { include_closed?: boolean; include_archived?: boolean }) {
  const found = SearchProjectsResponseSchema.safeParse(await getLocalSearchIndex().searchProjects(params, signal))
  signal?.throwIfAborted()
  return found.success ? found.data : api.searchProjects({ ...params, ...(signal && { signal }) })
}
