import type { Http } from '../http.ts'

export const themeStoreEndpoints = (_http: Http) => ({})
