import type { Http } from '../http.ts'

export const workspacesEndpoints = (_http: Http) => ({})
