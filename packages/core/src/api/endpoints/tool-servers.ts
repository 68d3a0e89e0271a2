import type { Http } from '../http.ts'

export const toolServersEndpoints = (_http: Http) => ({})
