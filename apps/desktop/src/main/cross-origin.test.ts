import { expect, it } from 'vitest'
import { allowCrossOriginAnswers } from './cross-origin.ts'

type Listener = (details: object, respond: (answer: object) => void) => void

function startPage() {
  const listeners = new Map<string, Listener>()
  const on = (event: string) => (_filter: object, listener: Listener) => listeners.set(event, listener)
  const webRequest = {
    onSendHeaders: on('sent'),
    onErrorOccurred: on('failed'),
    onHeadersReceived: on('received'),
  } as unknown as Electron.WebRequest
  allowCrossOriginAnswers({ webRequest }, 'app://quorvel/index.html')
  let id = 0
  return (method: string, initiatorOrigin: string, requestHeaders: object, responseHeaders: object = {}) => {
    let answer: { responseHeaders?: Record<string, string[]>; statusLine?: string } = {}
    const request = { id: ++id, method, initiatorOrigin, requestHeaders }
    listeners.get('sent')!(request, () => {})
    const received = { ...request, responseHeaders, statusLine: 'HTTP/1.1 404 Not Found' }
    listeners.get('received')!(received, (given) => void (answer = given))
    return answer
  }
}

const preflight = {
  'Access-Control-Request-Method': 'PATCH',
  'Access-Control-Request-Headers': 'authorization,x-workspace-slug',
}

it.each([
  { what: 'its server', origin: 'app://quorvel' },
  { what: 'a file store to which the server redirects', origin: 'null' },
])('lets the page read responses of $what', ({ origin }) => {
  const exchange = startPage()
  expect(exchange('OPTIONS', 'app://quorvel', { Origin: origin, ...preflight })).toMatchObject({
    statusLine: 'HTTP/1.1 204 No Content',
    responseHeaders: {
      'Access-Control-Allow-Origin': [origin],
      'Access-Control-Allow-Methods': ['PATCH'],
      'Access-Control-Allow-Headers': ['authorization,x-workspace-slug'],
    },
  })
  const answered = exchange(
    'GET',
    'app://quorvel',
    { origin },
    { 'access-control-allow-origin': ['*'], 'Retry-After': ['5'] },
  )
  expect(answered.statusLine).toBe('HTTP/1.1 404 Not Found')
  expect(answered.responseHeaders).toMatchObject({
    'Access-Control-Allow-Origin': [origin],
    'Access-Control-Allow-Credentials': ['true'],
    'Access-Control-Expose-Headers': [expect.stringContaining('Retry-After')],
    'Retry-After': ['5'],
  })
  expect(answered.responseHeaders).not.toHaveProperty('access-control-allow-origin')
})

it.each([
  { what: 'a frame with a page of an agent', initiator: 'null', headers: { Origin: 'null' } },
  { what: 'its preflight', initiator: 'null', headers: { Origin: 'null', ...preflight } },
  { what: 'a frame with a website', initiator: 'https://site.example', headers: { Origin: 'https://site.example' } },
  { what: 'an image, which needs no permission', initiator: 'app://quorvel', headers: {} },
])('changes nothing for $what', ({ initiator, headers }) => {
  expect(startPage()('GET', initiator, headers)).toEqual({})
})
