import type { Http } from '../http.ts'

export const runtimesEndpoints = (_http: Http) => ({})
