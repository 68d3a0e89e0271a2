import { expect, it } from 'vitest'
import { installCrossOriginAnswers } from './cross-origin.ts'

type Listener = (details: object, respond: (answer: object) => void) => void

function session() {
  const listeners = new Map<string, { urls: string[]; listener: Listener }>()
  const on = (event: string) => (filter: { urls: string[] }, listener: Listener) =>
    listeners.set(event, { urls: filter.urls, listener })
  const webRequest = {
    onSendHeaders: on('sent'),
    onErrorOccurred: on('failed'),
    onHeadersReceived: on('received'),
  } as unknown as Electron.WebRequest
  let id = 0
  function exchange(method: string, requestHeaders: object, responseHeaders: object = {}) {
    let answer: { responseHeaders?: Record<string, string[]>; statusLine?: string } = {}
    const request = { id: ++id, method, requestHeaders }
    listeners.get('sent')!.listener(request, () => {})
    const received = { ...request, responseHeaders, statusLine: 'HTTP/1.1 404 Not Found' }
    listeners.get('received')!.listener(received, (given) => void (answer = given))
    return answer
  }
  return { webRequest, exchange, urls: () => listeners.get('received')?.urls }
}

it('lets the page read its server’s answers, and nobody else', () => {
  const { webRequest, exchange, urls } = session()
  const allowServer = installCrossOriginAnswers({ webRequest }, 'app://quorvel/index.html')
  expect(urls()).toBeUndefined()
  allowServer('https://old.example')
  allowServer('https://team.example:8443/quorvel')
  allowServer('nowhere')
  expect(urls()).toEqual(['https://team.example:8443/*'])

  const preflight = {
    'Access-Control-Request-Method': 'PATCH',
    'Access-Control-Request-Headers': 'authorization,x-workspace-slug',
  }
  expect(exchange('OPTIONS', { Origin: 'app://quorvel', ...preflight })).toMatchObject({
    statusLine: 'HTTP/1.1 204 No Content',
    responseHeaders: {
      'Access-Control-Allow-Origin': ['app://quorvel'],
      'Access-Control-Allow-Methods': ['PATCH'],
      'Access-Control-Allow-Headers': ['authorization,x-workspace-slug'],
    },
  })
  const answered = exchange(
    'GET',
    { origin: 'app://quorvel' },
    { 'access-control-allow-origin': ['*'], 'Retry-After': ['5'] },
  )
  expect(answered.statusLine).toBe('HTTP/1.1 404 Not Found')
  expect(answered.responseHeaders).toMatchObject({
    'Access-Control-Allow-Origin': ['app://quorvel'],
    'Access-Control-Allow-Credentials': ['true'],
    'Access-Control-Expose-Headers': [expect.stringContaining('Retry-After')],
    'Retry-After': ['5'],
  })
  expect(answered.responseHeaders).not.toHaveProperty('access-control-allow-origin')

  expect(exchange('GET', { Origin: 'null' })).toEqual({})
  expect(exchange('OPTIONS', { Origin: 'null', ...preflight })).toEqual({})
  expect(exchange('GET', {})).toEqual({})
})
