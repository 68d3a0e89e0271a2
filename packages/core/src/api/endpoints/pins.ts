import type { Http } from '../http.ts'

export const pinsEndpoints = (_http: Http) => ({})
