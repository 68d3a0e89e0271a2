import type { Http } from '../http.ts'

export const attachmentsEndpoints = (_http: Http) => ({})
