import type { Http } from '../http.ts'

export const viewsEndpoints = (_http: Http) => ({})
