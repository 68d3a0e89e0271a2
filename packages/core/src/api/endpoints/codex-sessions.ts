import type { Http } from '../http.ts'

export const codexSessionsEndpoints = (_http: Http) => ({})
