import type { Http } from '../http.ts'

export const cloudEndpoints = (_http: Http) => ({})
