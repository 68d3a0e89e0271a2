import type { Http } from '../http.ts'

export const connectedAppsEndpoints = (_http: Http) => ({})
