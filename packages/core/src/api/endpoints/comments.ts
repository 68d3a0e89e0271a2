import type { Http } from '../http.ts'

export const commentsEndpoints = (_http: Http) => ({})
