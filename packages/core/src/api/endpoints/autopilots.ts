import type { Http } from '../http.ts'

export const autopilotsEndpoints = (_http: Http) => ({})
