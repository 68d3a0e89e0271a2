import { api } from '../api/client.ts'
import type { SearchParams } from '../api/endpoints/search.ts'

/** Projects in the order in which they fit the words. Fails when the request does, or when it is aborted. */
// placeholder: the page's own search index answers while it serves the workspace
export const searchProjects = (params: SearchParams & { include_closed?: boolean; include_archived?: boolean }) =>
  api.searchProjects(params)
