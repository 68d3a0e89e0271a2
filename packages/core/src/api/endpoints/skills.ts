import type { Http } from '../http.ts'

export const skillsEndpoints = (_http: Http) => ({})
