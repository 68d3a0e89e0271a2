import type { Http } from '../http.ts'

export const accountEndpoints = (_http: Http) => ({})
