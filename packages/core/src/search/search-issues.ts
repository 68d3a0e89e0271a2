import { api } from '../api/client.ts'
import type { SearchParams } from '../api/endpoints/search.ts'

/** Issues in the order in which they fit the words. Fails when the request does, or when it is aborted. */
// placeholder: the page's own search index answers while it serves the workspace
export const searchIssues = (params: SearchParams & { include_closed?: boolean }) => api.searchIssues(params)
