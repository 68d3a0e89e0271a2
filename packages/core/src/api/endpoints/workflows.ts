import type { Http } from '../http.ts'

export const workflowsEndpoints = (_http: Http) => ({})
