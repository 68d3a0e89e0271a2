import type { Http } from '../http.ts'

export const usageEndpoints = (_http: Http) => ({})
