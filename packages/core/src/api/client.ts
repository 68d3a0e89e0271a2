import { endpointFamilies, type Endpoints } from './endpoints.ts'
import type { Http } from './http.ts'
import { Transport, type ApiClientOptions } from './transport.ts'

/** The API client: the transport and the methods of all endpoint families. */
export type ApiClient = Transport & Endpoints

type Method = (...args: unknown[]) => unknown
type AnyFamily = (http: Http) => Record<string, Method>

class Client extends Transport {}

for (const family of endpointFamilies as readonly AnyFamily[]) {
  // A family only returns an object of functions, so its method names can be read without a real transport.
  for (const name of Object.keys(family({} as Http))) {
    if (name in Client.prototype) throw new Error(`Two endpoint families have a method ${name}`)
    Object.defineProperty(Client.prototype, name, {
      configurable: true,
      writable: true,
      value(this: Client, ...args: unknown[]) {
        return family(this.forOneCall())[name]!(...args)
      },
    })
  }
}

export const ApiClient = Client as new (baseUrl: string, options?: ApiClientOptions) => ApiClient

/**
 * The current client, created when core starts. Read it at call time, because connecting to another server replaces it.
 */
export let api: ApiClient

export const getApi = (): ApiClient => api

export function setApiInstance(next: ApiClient): void {
  api = next
}
