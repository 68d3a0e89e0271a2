import type { Http } from '../http.ts'

export const sourceControlEndpoints = (_http: Http) => ({})
