import type { Readable, Writable } from 'node:stream'

/** The protocol's objects are large and change between versions, so callers read only the fields that they need. */
export type Fields = Record<string, any>
export type Listener = (params: Fields) => void

/** The DevTools connection to the browser. The browser, each window and each worker have their own session on it. */
export class DevTools {
  readonly #write: Writable
  readonly #answers = new Map<number, { resolve: (result: Fields) => void; reject: (error: Error) => void }>()
  readonly #listeners = new Map<string, (method: string, params: Fields) => void>()
  #last = 0
  #closed = false

  constructor(write: Writable, read: Readable) {
    this.#write = write
    write.on('error', () => this.close())
    read.on('error', () => this.close())
    read.on('close', () => this.close())
    let parts: Buffer[] = []
    read.on('data', (chunk: Buffer) => {
      let from = 0
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, from)) {
        parts.push(chunk.subarray(from, end))
        const text = Buffer.concat(parts).toString()
        // One task per message, as in Electron, so that code awaiting a message runs before the next one is handled.
        setImmediate(() => this.#receive(text))
        parts = []
        from = end + 1
      }
      if (from < chunk.length) parts.push(chunk.subarray(from))
    })
  }

  /** Commands of one session are sent in the order of the calls, without waiting for earlier responses. */
  send(method: string, params: Fields = {}, sessionId?: string): Promise<Fields> {
    if (this.#closed) return Promise.reject(new Error(`${method}: the browser has gone`))
    const id = ++this.#last
    this.#write.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    return new Promise((resolve, reject) => this.#answers.set(id, { resolve, reject }))
  }

  session(sessionId = ''): Session {
    return new Session(this, sessionId, (listener) => this.#listeners.set(sessionId, listener))
  }

  forget(sessionId: string): void {
    this.#listeners.delete(sessionId)
  }

  close(): void {
    this.#closed = true
    for (const { reject } of this.#answers.values()) reject(new Error('The browser has gone'))
    this.#answers.clear()
  }

  #receive(text: string): void {
    const message = JSON.parse(text) as Fields
    if (message['id'] === undefined) {
      this.#listeners.get(message['sessionId'] ?? '')?.(message['method'], message['params'])
      return
    }
    const answer = this.#answers.get(message['id'])
    this.#answers.delete(message['id'])
    if (message['error']) answer?.reject(new Error(message['error'].message))
    else answer?.resolve(message['result'])
  }
}

export class Session {
  readonly id: string
  readonly #devTools: DevTools
  readonly #listeners = new Map<string, Listener[]>()

  constructor(devTools: DevTools, id: string, listen: (listener: (method: string, params: Fields) => void) => void) {
    this.id = id
    this.#devTools = devTools
    listen((method, params) => {
      for (const listener of this.#listeners.get(method) ?? []) listener(params)
    })
  }

  /** Returns a session that the browser has attached to this one. */
  child(id: string): Session {
    return this.#devTools.session(id)
  }
  forgetChild(id: string): void {
    this.#devTools.forget(id)
  }

  send(method: string, params?: Fields): Promise<Fields> {
    return this.#devTools.send(method, params, this.id || undefined)
  }

  /** Sends a command whose failure can be ignored, because it only means that the page has closed. */
  tell(method: string, params?: Fields): void {
    this.send(method, params).catch(() => {})
  }

  on(method: string, listener: Listener): this {
    this.#listeners.set(method, [...(this.#listeners.get(method) ?? []), listener])
    return this
  }

  /** Evaluates code and returns its value. Promises are awaited. */
  async evaluate(expression: string, options: Fields = {}): Promise<unknown> {
    const { result, exceptionDetails } = await this.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      ...options,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result.value
  }
}
