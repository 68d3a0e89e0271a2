import type { Http } from '../http.ts'

export const environmentsEndpoints = (_http: Http) => ({})
