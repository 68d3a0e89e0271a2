import type { Http } from '../http.ts'

export const docsEndpoints = (_http: Http) => ({})
