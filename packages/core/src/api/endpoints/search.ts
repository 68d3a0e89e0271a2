import type { Http } from '../http.ts'

export const searchEndpoints = (_http: Http) => ({})
