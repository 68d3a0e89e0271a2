import { api } from '../api/client.ts'
import type { SearchParams } from '../api/endpoints/search.ts'

/** Documents whose title or text has the words. Only the server knows their texts. */
export const searchDocs = (params: SearchParams) => api.searchDocs(params)
