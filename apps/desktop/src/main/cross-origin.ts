import type { Session } from 'electron'
import { parseUrl } from '../shared/parse-url.ts'

/**
 * The page has an address of its own, so to its server every request is one from another origin, and the browser hides the
 * answers of a server that does not allow for that. This adds the missing headers to the answers for the application's page.
 * Frames inside the page have another origin and stay shut out: they show HTML that agents and plugins wrote.
 *
 * Returns `allowServer`, which names the server and replaces the one named before.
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
    // A session keeps one listener for each of these events; setting it again moves it to the new server.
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
        // A server that knows nothing of preflights refuses them, and the browser then never sends the request itself.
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
  // Requests carry cookies, and for those the browser takes no "*" in any of these.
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
    // Two hours, the most that the browser keeps: each address is asked about once, not before every request.
    'Access-Control-Max-Age': ['7200'],
  }
}

const withoutCrossOrigin = (headers: Headers = {}): Headers =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !/^(access-control-.*|vary)$/i.test(name)))

const reader = (headers: Record<string, string>) => (name: string) =>
  Object.entries(headers).find(([key]) => key.toLowerCase() === name)?.[1]
