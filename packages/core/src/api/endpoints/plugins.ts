import type { Http } from '../http.ts'

export const pluginsEndpoints = (_http: Http) => ({})
