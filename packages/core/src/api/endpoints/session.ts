import type { Http } from '../http.ts'

export const sessionEndpoints = (_http: Http) => ({})
