import type { Http } from '../http.ts'

export const inboxEndpoints = (_http: Http) => ({})
