import type { Http } from '../http.ts'

export const labelsEndpoints = (_http: Http) => ({})
