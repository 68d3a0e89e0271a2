/*
 * Sends the main process's requests through Node and can redirect chosen hosts to a local server.
 * net.request returns an emitter that reports a response, redirect or error as events, while
 * net.fetch returns a promise and reads file addresses from disk. Requests and web addresses given
 * as strings pass through routed, which replaces the host or refuses it. Redirects are reported
 * with their public address, so that a follow-up request is routed again.
 */
import { readFile } from 'node:fs/promises'
import { type ClientRequest, type IncomingMessage, request as requestOverHttp } from 'node:http'
import { request as requestOverHttps } from 'node:https'
import { extname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Emitter } from './events.ts'
import { settings } from './settings.ts'

/**
 * The IPv6 address has brackets because the hostname of a URL keeps them.
 */
const loopback = new Set(['127.0.0.1', 'localhost', '[::1]'])

/** Redirects some hosts to a server on this machine. Tests can't reach any other host. */
function routed(address: string): URL {
  const url = new URL(address)
  const place = settings.hosts.get(url.host)
  if (place) return new URL(url.pathname + url.search, place)
  if (settings.doors && !loopback.has(url.hostname)) throw new Error('net::ERR_NAME_NOT_RESOLVED')
  return url
}

interface RequestOptions {
  url?: string
  protocol?: string
  hostname?: string
  port?: number | string
  path?: string
  method?: string
  headers?: Record<string, string | string[]>
}

const addressOf = ({ url, protocol = 'https:', hostname = '', port, path = '/' }: RequestOptions) =>
  url ?? `${protocol}//${hostname}${port ? `:${port}` : ''}${path}`

/** Emits "redirect" instead of following redirects, like Electron. */
class NetRequest extends Emitter {
  /**
   * Stays undefined if the address was refused. The methods below then do nothing, and write
   * returns false.
   */
  readonly #request: ClientRequest | undefined

  constructor(options: RequestOptions) {
    super()
    let url
    try {
      url = routed(addressOf(options))
    } catch (error) {
      // Delayed so that the caller can add an error listener after the constructor returns.
      setImmediate(() => this.emit('error', error))
      return
    }
    const { method = 'GET', headers = {} } = options
    const open = url.protocol === 'https:' ? requestOverHttps : requestOverHttp
    this.#request = open(url, { method, headers }, (response: IncomingMessage) => {
      const { statusCode = 0, headers: received } = response
      if (statusCode >= 300 && statusCode < 400 && received.location) {
        // Discards the body, which nobody will read, so that the connection isn't held up.
        response.resume()
        this.emit('redirect', statusCode, method, new URL(received.location, addressOf(options)).href, received)
      } else this.emit('response', response)
    })
    this.#request.on('error', (error) => this.emit('error', error))
  }
  setHeader = (name: string, value: string): void => void this.#request?.setHeader(name, value)
  write = (part: string | Buffer): boolean => this.#request?.write(part) ?? false
  end = (part?: string | Buffer): void => void this.#request?.end(part)
  abort = (): void => void this.#request?.destroy()
}

/** The content types of the files that pages consist of. */
const types: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
}

/** Reads a file like Electron's `net.fetch`. Node's own `fetch` refuses file URLs. */
async function fetchFile(address: string): Promise<Response> {
  // Outside the try block, so a malformed file address keeps its own error. Any failure to read
  // the file counts as not found.
  const path = fileURLToPath(address)
  try {
    const type = types[extname(path)] ?? 'application/octet-stream'
    return new Response(await readFile(path), { headers: { 'content-type': type } })
  } catch {
    throw new Error('net::ERR_FILE_NOT_FOUND')
  }
}

export const net = {
  async fetch(address: string | Request, options?: RequestInit): Promise<Response> {
    if (typeof address !== 'string') return fetch(address, options)
    return address.startsWith('file:') ? fetchFile(address) : fetch(routed(address), options)
  },
  request: (options: RequestOptions | string): NetRequest =>
    new NetRequest(typeof options === 'string' ? { url: options } : options),
  isOnline: (): boolean => true,
}
