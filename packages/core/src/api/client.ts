import { endpointFamilies, type Endpoints } from './endpoints.ts'
import type { Http } from './http.ts'
import { Transport, type ApiClientOptions } from './transport.ts'

/** The page's one client of the server: the transport, and the methods of every endpoint family. */
export type ApiClient = Transport & Endpoints

type Method = (...args: unknown[]) => unknown
type AnyFamily = (http: Http) => Record<string, Method>

class Client extends Transport {}

for (const family of endpointFamilies as readonly AnyFamily[]) {
  // Families only build a record, so their names can be read without a real transport.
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

/** The client in use. Core initialisation builds it; read it at call time, since another server brings another client. */
export let api: ApiClient

export const getApi = (): ApiClient => api

export function setApiInstance(next: ApiClient): void {
  api = next
}
