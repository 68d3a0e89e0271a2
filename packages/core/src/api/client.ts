import { endpointFamilies, type Endpoints } from './endpoints.ts'
import { Transport } from './transport.ts'

/**
 * The page's one client of the server: the transport, and the methods of every endpoint family. Each call gets an `Http` of its
 * own, bound to the workspace that was current when the method was called.
 */
export class ApiClient extends Transport {}
export interface ApiClient extends Endpoints {}

type Method = (...args: unknown[]) => unknown

for (const family of endpointFamilies) {
  const methodsOf = family as (http: unknown) => Record<string, Method>
  for (const name of Object.keys(methodsOf({}))) {
    if (name in ApiClient.prototype) throw new Error(`Two endpoint families have a method ${name}`)
    Object.defineProperty(ApiClient.prototype, name, {
      configurable: true,
      writable: true,
      value(this: ApiClient, ...args: unknown[]) {
        return methodsOf(this.forOneCall())[name]?.(...args)
      },
    })
  }
}

/** The client in use. Core initialisation builds it; read it at call time, since another server brings another client. */
export let api: ApiClient

export const getApi = (): ApiClient => api

export function setApiInstance(next: ApiClient): void {
  api = next
}
