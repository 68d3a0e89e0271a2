import type { Http } from '../http.ts'

export const agentsEndpoints = (_http: Http) => ({})
