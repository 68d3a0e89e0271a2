import type { Http } from '../http.ts'

export const issuesEndpoints = (_http: Http) => ({})
