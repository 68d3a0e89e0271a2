import type { Http } from '../http.ts'

export const tasksEndpoints = (_http: Http) => ({})
