import type { Session } from 'electron'
import { parseUrl } from '../shared/parse-url.ts'

/**
 * The page has its own origin, so every request to the server is cross-origin, and the browser blocks responses
 * without CORS headers. This adds the missing headers to responses for the application's page. Frames inside the
 * page have another origin and get no headers: they show HTML written by agents and plugins.
 *
 * Returns `allowServer`, which sets the server and replaces the previous one.
 */
export function installCrossOriginAnswers(
  { webRequest }: Pick<Session, 'webRequest'>,
  pageAddress: string,
): (serverAddress: string) => void {
  const page = parseUrl(pageAddress)
  const pageOrigin = page && `${page.protocol}//${page.host}`
  const asked = new Map<number, Preflight>()
  let allowed: string | undefined

  return (serverAddress) => {
    const origin = parseUrl(serverAddress)?.origin
    if (!origin || origin === allowed) return
    allowed = origin
    asked.clear()
    // A session keeps only one listener per event, so registering again replaces the filter of the previous server.
    const filter = { urls: [`${origin}/*`] }

    webRequest.onSendHeaders(filter, ({ id, method, requestHeaders }) => {
      const header = reader(requestHeaders)
      if (header('origin') !== pageOrigin) return
      asked.set(id, {
        isPreflight: method === 'OPTIONS' && header('access-control-request-method') !== undefined,
        method: header('access-control-request-method'),
        headers: header('access-control-request-headers'),
      })
    })
    webRequest.onErrorOccurred(filter, ({ id }) => asked.delete(id))
    webRequest.onHeadersReceived(filter, ({ id, responseHeaders, statusLine }, respond) => {
      const request = asked.get(id)
      asked.delete(id)
      if (!request || !pageOrigin) {
        respond({})
        return
      }
      respond({
        responseHeaders: {
          ...withoutCrossOrigin(responseHeaders),
          ...crossOriginHeaders(pageOrigin, request, responseHeaders),
        },
        // Servers without CORS support reject the preflight, and the browser would then never send the actual request.
        statusLine: request.isPreflight ? 'HTTP/1.1 204 No Content' : statusLine,
      })
    })
  }
}

interface Preflight {
  isPreflight: boolean
  method: string | undefined
  headers: string | undefined
}

type Headers = Record<string, string[]>

function crossOriginHeaders(pageOrigin: string, request: Preflight, answered: Headers = {}): Headers {
  // Requests include cookies, and for those the browser accepts no "*" in these headers.
  const always = {
    'Access-Control-Allow-Origin': [pageOrigin],
    'Access-Control-Allow-Credentials': ['true'],
    Vary: [...(answered['Vary'] ?? answered['vary'] ?? []), 'Origin'],
  }
  if (!request.isPreflight) return { ...always, 'Access-Control-Expose-Headers': [Object.keys(answered).join(', ')] }
  return {
    ...always,
    ...(request.method && { 'Access-Control-Allow-Methods': [request.method] }),
    ...(request.headers && { 'Access-Control-Allow-Headers': [request.headers] }),
    // Two hours, the browser's maximum. It saves a preflight before every request.
    'Access-Control-Max-Age': ['7200'],
  }
}

const withoutCrossOrigin = (headers: Headers = {}): Headers =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !/^(access-control-.*|vary)$/i.test(name)))

const reader = (headers: Record<string, string>) => (name: string) =>
  Object.entries(headers).find(([key]) => key.toLowerCase() === name)?.[1]
