import type { Http } from '../http.ts'

export const catalogEndpoints = (_http: Http) => ({})
