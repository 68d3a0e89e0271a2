import type { Http } from '../http.ts'

export const qoderEndpoints = (_http: Http) => ({})
