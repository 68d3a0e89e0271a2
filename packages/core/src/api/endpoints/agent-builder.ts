import type { Http } from '../http.ts'

export const agentBuilderEndpoints = (_http: Http) => ({})
