import type { Http } from '../http.ts'

export const projectsEndpoints = (_http: Http) => ({})
