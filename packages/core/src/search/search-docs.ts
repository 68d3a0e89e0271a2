import { api } from '../api/client.ts'
import type { SearchParams } from '../api/endpoints/search.ts'

/** Searches documents by title and text. Always uses the server, because the local index has no documents. */
export const searchDocs = (params: SearchParams) => api.searchDocs(params)
