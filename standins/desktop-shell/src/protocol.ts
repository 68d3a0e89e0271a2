import { note } from './records.ts'

/** Where the browser finds the pages. */
export const origin = 'http://app.localhost'

type Handler = (request: Request) => Response | Promise<Response>

const handlers = new Map<string, Handler>()

/**
 * The origin that the application believes its pages to have, such as "app://quorvel". An installed Chromium knows no
 * custom schemes, so the pages are shown from `origin`, and every URL is translated on its way.
 */
let pageOrigin: string | undefined

const originOf = (url: URL) => `${url.protocol}//${url.host}`

export const protocol = {
  registerSchemesAsPrivileged: (schemes: object[]): void => note('protocol.registerSchemesAsPrivileged', schemes),
  handle(scheme: string, handler: Handler): void {
    if (handlers.has(scheme)) throw new Error(`The scheme '${scheme}' is already handled`)
    handlers.set(scheme, handler)
  },
  unhandle: (scheme: string): void => void handlers.delete(scheme),
  isProtocolHandled: (scheme: string): boolean => handlers.has(scheme),
}

/** Returns the URL under which the browser finds a page of the application. */
export function toBrowser(address: string): string {
  const url = URL.canParse(address) && new URL(address)
  if (!url || !handlers.has(url.protocol.slice(0, -1))) return address
  pageOrigin = originOf(url)
  return origin + address.slice(pageOrigin.length)
}

/** Translates a URL of the browser, or an origin, to what the application would see under Electron. */
export const toApplication = (address: string): string =>
  pageOrigin && (address === origin || address.startsWith(`${origin}/`))
    ? pageOrigin + address.slice(origin.length)
    : address

/** Translates the URLs and origins in the values of headers. */
export const translateHeaders = <Value extends string | string[]>(
  headers: Record<string, Value>,
  translate: (address: string) => string,
): Record<string, Value> =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      (typeof value === 'string' ? translate(value) : value.map(translate)) as Value,
    ]),
  )

/** Asks the application's handler for a file of the page. */
export async function answerPage(path: string): Promise<Response> {
  const handler = pageOrigin && handlers.get(new URL(pageOrigin).protocol.slice(0, -1))
  return handler ? handler(new Request(pageOrigin + path)) : new Response(null, { status: 404 })
}
