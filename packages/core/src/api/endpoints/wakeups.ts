import type { Http } from '../http.ts'

export const wakeupsEndpoints = (_http: Http) => ({})
