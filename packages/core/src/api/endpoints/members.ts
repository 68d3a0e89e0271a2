import type { Http } from '../http.ts'

export const membersEndpoints = (_http: Http) => ({})
