import type { Http } from '../http.ts'

export const squadsEndpoints = (_http: Http) => ({})
