import type { Http } from '../http.ts'

export const chatEndpoints = (_http: Http) => ({})
