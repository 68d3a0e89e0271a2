import { readFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { relative, resolve, sep } from 'node:path'
import type { Browser } from './browser.ts'
import { decode, encode } from './codec.ts'
import type { Fields, Session } from './devtools.ts'
import { deferred } from './deferred.ts'
import { Emitter } from './events.ts'
import { ipcMain } from './ipc.ts'
import type { Asked, PageSettings, Pushed, Told } from './messages.ts'
import { origin, secret, serve } from './server.ts'
import { settings } from './settings.ts'

declare const MAIN_WORLD_SCRIPT: string
declare const PRELOAD_WORLD_SCRIPT: string

export interface WebPreferences {
  preload?: string
  additionalArguments?: string[]
}

const worldName = 'Preload'
const bindingName = 'desktopShellTell'
const pages = new Map<number, WebContents>()
let lastId = 0

const askAddress = serve('ask', async (body) => {
  const asked = decode(body) as Asked
  return encode(await pages.get(asked.page)?.answerAsk(asked))
})
const tellAddress = serve('tell', (body, query) => {
  pages.get(Number(query.get('page')))?.receive(body)
  return ''
})

/** Error numbers that callers compare; the rest share the general one. */
const loadErrors: Record<string, number> = {
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
}
export const loadErrorOf = (text: string) => {
  const name = text.replace('net::', '')
  return { code: loadErrors[name] ?? -2, name }
}

export class WebContents extends Emitter {
  readonly id = ++lastId
  readonly #preferences: WebPreferences
  #session: Session | undefined
  #opened = deferred<Session>()
  #destroyed = false
  #crashed = false
  #frameId = ''
  #url = ''
  #title = ''
  #loading = false
  /** The preload world of the document that is shown now. */
  #world: number | undefined
  #unsent: string[] = []
  /** The document that talks, how many of its messages are in, and the asks that wait for earlier ones. */
  #document = ''
  #received = 0
  #waiting: { after: number; go: () => void }[] = []
  /** One object for as long as the page lives: callers compare it with an event's senderFrame. */
  readonly mainFrame: {
    readonly url: string
    routingId: number
    processId: number
    parent: null
    readonly top: unknown
  }

  constructor(preferences: WebPreferences) {
    super()
    this.#preferences = preferences
    const page = this
    this.mainFrame = {
      get url() {
        return page.#url
      },
      get top() {
        return page.mainFrame
      },
      routingId: 1,
      processId: this.id,
      parent: null,
    }
    pages.set(this.id, this)
    this.#opened.promise.catch(() => {})
  }

  /** Takes the page of a native window that has just opened and installs our scripts before anything is loaded. */
  attach(session: Session): void {
    this.#session = session
    session
      .on('Runtime.executionContextCreated', ({ context }) => {
        const { frameId } = context.auxData ?? {}
        if (context.name !== worldName || frameId !== this.#frameId) return
        this.#world = context.id
        for (const text of this.#unsent.splice(0)) this.#deliver(text, context.id)
      })
      .on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
        if (this.#world === executionContextId) this.#world = undefined
      })
      .on('Runtime.executionContextsCleared', () => (this.#world = undefined))
      .on('Runtime.bindingCalled', ({ payload, executionContextId }) => this.receive(payload, executionContextId))
      .on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
        const text = args.map((arg: Fields) => arg['value'] ?? arg['description'] ?? arg['type']).join(' ')
        this.#reportConsole(type, text, stackTrace?.callFrames[0])
      })
      .on('Runtime.exceptionThrown', ({ exceptionDetails: details }) =>
        this.#reportConsole('error', `Uncaught ${details.exception?.description ?? details.text}`, details),
      )
      .on('Page.frameNavigated', ({ frame }) => {
        if (frame.parentId) return
        this.#url = frame.url
        this.emit('did-navigate', {}, frame.url, 200, '')
      })
      .on('Page.navigatedWithinDocument', ({ frameId, url }) => {
        if (frameId !== this.#frameId) return
        this.#url = url
        this.emit('did-navigate-in-page', {}, url, true)
      })
      .on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
        const isMainFrame = frameId === this.#frameId
        const isSameDocument = /sameDocument/i.test(navigationType)
        const details = { url, isSameDocument, isMainFrame, frame: isMainFrame ? this.mainFrame : null }
        this.emit('did-start-navigation', details, url, isSameDocument, isMainFrame)
      })
      .on('Page.domContentEventFired', () => this.emit('dom-ready', {}))
      .on('Page.loadEventFired', () => {
        this.emit('did-finish-load', {})
        this.#setLoading(false)
      })
      .on('Page.frameStartedLoading', ({ frameId }) => frameId === this.#frameId && this.#setLoading(true))
      .on('Page.lifecycleEvent', ({ name, frameId }) => {
        // A page without visible content never paints; its load event stands in.
        if (frameId === this.#frameId && this.#url.startsWith('http') && /^(firstContentfulPaint|load)$/.test(name))
          this.emit('painted')
      })
      .on('Inspector.targetReloadedAfterCrash', () => (this.#crashed = false))

    session.tell('Page.enable')
    session.tell('Page.setLifecycleEventsEnabled', { enabled: true })
    session.tell('Inspector.enable')
    session.tell('Runtime.addBinding', { name: bindingName, executionContextName: worldName })
    const [mainWorld, preloadWorld] = this.#scripts()
    session.tell('Page.addScriptToEvaluateOnNewDocument', { source: mainWorld })
    session.tell('Page.addScriptToEvaluateOnNewDocument', { source: preloadWorld, worldName })
    session
      .send('Page.getFrameTree')
      .then(({ frameTree }) => {
        this.#frameId = frameTree.frame.id
        session.tell('Runtime.enable')
        this.#opened.resolve(session)
      })
      .catch(() => {})
  }

  #scripts(): [string, string] {
    const { preload: file, additionalArguments = [] } = this.#preferences
    let preload = 'undefined'
    try {
      if (file) preload = `function (require, module, exports, process) {${readFileSync(file, 'utf8')}\n}`
    } catch (error) {
      queueMicrotask(() => this.emit('preload-error', {}, file, error))
    }
    const crossing = `${secret}-${this.id}`
    const values: PageSettings = {
      page: this.id,
      crossing,
      askAddress,
      tellAddress,
      arguments: [process.execPath, ...additionalArguments],
      process: { platform: process.platform, arch: process.arch, versions: { ...process.versions }, env: {} },
    }
    return [
      `{const crossing = ${JSON.stringify(crossing)};${MAIN_WORLD_SCRIPT}}`,
      `{const settings = ${JSON.stringify(values)}; const preload = ${preload};${PRELOAD_WORLD_SCRIPT}}`,
    ]
  }

  #reportConsole(type: string, message: string, at?: Fields): void {
    const level = { error: 3, assert: 3, warning: 2, debug: 0 }[type] ?? 1
    const [lineNumber, sourceId] = [(at?.['lineNumber'] ?? -1) + 1, at?.['url'] ?? '']
    const details = {
      level: ['debug', 'info', 'warning', 'error'][level],
      message,
      lineNumber,
      sourceId,
      frame: this.mainFrame,
    }
    this.emit('console-message', details, level, message, lineNumber, sourceId)
  }

  #setLoading(loading: boolean): void {
    if (this.#loading === loading) return
    this.#loading = loading
    this.emit(loading ? 'did-start-loading' : 'did-stop-loading', {})
  }

  // Messages

  receive(text: string, world = this.#world): void {
    const message = decode(text) as Told
    if (message.document !== this.#document) {
      this.#document = message.document
      this.#received = 0
    }
    this.#received = Math.max(this.#received, message.number)
    this.#hear(message, world)
    this.#waiting = this.#waiting.filter(({ after, go }) => {
      if (after > this.#received) return true
      go()
      return false
    })
  }

  #hear(message: Told, world: number | undefined): void {
    if (message.kind === 'send') ipcMain.hear(this, message)
    else if (message.kind === 'preload-error')
      this.emit('preload-error', {}, this.#preferences.preload, message.values[0])
    else if (message.kind === 'invoke') {
      const answer = (result: object) => {
        // The page may show another document by now, to which this answer means nothing.
        if (world !== undefined)
          this.#deliver(encode({ kind: 'answer', id: message.id!, ...result } satisfies Pushed), world)
      }
      void ipcMain.answer(this, message).then((result) => {
        try {
          answer(result)
        } catch (error) {
          answer({ error: String(error) })
        }
      })
    }
  }

  async answerAsk(asked: Asked): Promise<unknown> {
    const early = asked.document === this.#document ? asked.after > this.#received : asked.after > 0
    if (early) await new Promise<void>((go) => this.#waiting.push({ after: asked.after, go }))
    return ipcMain.answerAtOnce(this, asked)
  }

  send(channel: string, ...values: unknown[]): void {
    if (this.#destroyed) return
    const text = encode({ kind: 'message', channel, values } satisfies Pushed)
    if (this.#world === undefined) this.#unsent.push(text)
    else this.#deliver(text, this.#world)
  }

  #deliver(text: string, world: number): void {
    this.#session?.tell('Runtime.callFunctionOn', {
      functionDeclaration: '(text) => desktopShellReceive(text)',
      arguments: [{ value: text }],
      executionContextId: world,
    })
  }

  // Loading

  async loadURL(address: string): Promise<void> {
    const url = address.startsWith('file:') ? this.#served(new URL(address)) : address
    const session = await this.#opened.promise
    const { errorText } = await session.send('Page.navigate', { url })
    if (!errorText) return
    const { code, name } = loadErrorOf(errorText)
    this.emit('did-fail-load', {}, code, name, url, true)
    throw Object.assign(new Error(`${name} (${code}) loading '${url}'`), { code: name, errno: code, url })
  }

  loadFile(path: string, { hash, search }: { hash?: string; search?: string } = {}): Promise<void> {
    const url = pathToFileURL(resolve(settings.folder, path))
    if (search) url.search = search
    if (hash) url.hash = hash
    return this.loadURL(url.href)
  }

  /** Page files are served, because a file's page has no origin of its own for storage and workers. */
  #served(file: URL): string {
    const path = relative(settings.pages, decodeURIComponent(file.pathname))
    return path.startsWith('..') ? file.href : `${origin}/${path.split(sep).join('/')}${file.search}${file.hash}`
  }

  reload(): void {
    this.#session?.tell('Page.reload')
  }
  reloadIgnoringCache(): void {
    this.#session?.tell('Page.reload', { ignoreCache: true })
  }

  getURL = (): string => this.#url
  getTitle = (): string => this.#title
  isLoading = (): boolean => this.#loading
  isDestroyed = (): boolean => this.#destroyed
  isCrashed = (): boolean => this.#crashed

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    return (await this.#opened.promise).evaluate(code, { userGesture })
  }

  // What the window tells

  setTitle(title: string): void {
    this.#title = title
  }
  markCrashed(reason: string, exitCode: number): void {
    this.#crashed = true
    this.#world = undefined
    this.emit('render-process-gone', {}, { reason, exitCode })
  }
  markDestroyed(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    pages.delete(this.id)
    this.#opened.reject(new Error('The window was closed'))
    for (const { go } of this.#waiting.splice(0)) go()
    this.emit('destroyed')
  }

  static fromId = (id: number): WebContents | undefined => pages.get(id)
  static getAllWebContents = (): WebContents[] => [...pages.values()]
}

export type { Browser }
