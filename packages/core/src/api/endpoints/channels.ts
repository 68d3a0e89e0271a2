import type { Http } from '../http.ts'

export const channelsEndpoints = (_http: Http) => ({})
