/*
 * Controls one browser page through the DevTools protocol and presents it like Electron's
 * `webContents`. `attach` supplies the protocol session. Before that, methods that await `#opened`
 * wait, while those that use `#protocol?.` do nothing. Protocol events update the address and
 * loading state and are emitted again under Electron's names, and messages from the page's own
 * scripts end in `#hear` or `#answer`. Addresses pass through `toBrowser` on the way to the page
 * and `toApplication` on the way back. `markDestroyed` ends the object and makes waiting callers
 * fail.
 */
import { readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { ContextMenuParams, HandlerDetails, WindowOpenHandlerResponse } from 'electron'
import { consoleText } from './console-text.ts'
import { deferred } from './deferred.ts'
import { desktop } from './desktop.ts'
import type { Fields, Session } from './devtools.ts'
import { downloadAddress } from './downloads.ts'
import { Emitter, cancellable } from './events.ts'
import type { Asked, KeyInput, Told } from './messages.ts'
import { copyImage, imageAt, imageFile, replaceWord } from './page-editing.ts'
import { PageMessages } from './page-messages.ts'
import { installPageScripts } from './page-scripts.ts'
import { pages } from './pages.ts'
import { toApplication, toBrowser } from './protocol.ts'
import { note, records } from './records.ts'
import { defaultSession } from './session.ts'
import { hasCloseButton, settings } from './settings.ts'
import { nativeImage } from './system.ts'

export interface WebPreferences {
  preload?: string
  additionalArguments?: string[]
}

/** The error codes that callers compare. All others get the general code. */
const loadErrors: Record<string, number> = {
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
}

/** There is one object per page, because callers compare it with an event's `senderFrame`. */
class Frame {
  readonly routingId = 1
  readonly processId: number
  readonly parent = null
  readonly top = this
  readonly #page: WebContents

  constructor(page: WebContents) {
    this.#page = page
    this.processId = page.id
  }
  get url(): string {
    return this.#page.getURL()
  }
  get origin(): string {
    // Before the first navigation the address is empty, and `new URL('')` would throw.
    if (!this.url) return ''
    const { protocol, host } = new URL(this.url)
    return `${protocol}//${host}`
  }
}

let lastId = 0

export class WebContents extends Emitter {
  readonly id = ++lastId
  /**
   * Must stay below `id`, which the frame's constructor reads.
   */
  readonly mainFrame = new Frame(this)
  readonly messages: PageMessages
  readonly session = defaultSession
  /** The protocol's id of the page's main frame. */
  frameId = ''
  readonly #preferences: WebPreferences
  /**
   * Set as soon as `attach` starts, for commands that are sent without waiting for an answer.
   */
  #protocol: Session | undefined
  /**
   * Resolves later than `#protocol` is set, namely when the page scripts are installed. Rejects if
   * the page is destroyed before that.
   */
  readonly #opened = deferred<Session>()
  #nativeId: Promise<number> | undefined
  #openHandler: (details: HandlerDetails) => WindowOpenHandlerResponse = () => ({ action: 'deny' })
  #isDestroyed = false
  #isCrashed = false
  #isLoading = false
  #url = ''
  #title = ''
  #zoomLevel = 0

  constructor(preferences: WebPreferences) {
    super()
    this.#preferences = preferences
    this.messages = new PageMessages(this, {
      told: (message) => this.#hear(message),
      asked: (asked) => this.#answer(asked),
    })
    pages.set(this.id, this)
    // Prevents an unhandled rejection when the window closes before anything waits for it. Callers
    // that await the promise still get the error.
    this.#opened.promise.catch(() => {})
  }

  /** Connects to the page of a new native window and installs our scripts before anything is loaded. */
  attach(protocol: Session, frameId: string, nativeId: Promise<number>): void {
    this.#protocol = protocol
    // The target id of a page is also the id of its main frame.
    this.frameId = frameId
    this.#nativeId = nativeId
    // The listeners are added before the protocol's domains are enabled, so that no early event is
    // missed.
    this.#follow(protocol)
    protocol.tell('Page.enable')
    protocol.tell('Page.setLifecycleEventsEnabled', { enabled: true })
    protocol.tell('Inspector.enable')
    // Must be sent before the first page loads. Otherwise that page can lack the function `desktopShellTell`, with which it
    // sends messages to this process. Its scripts then fail, and the window stays blank.
    protocol.tell('Runtime.enable')
    // By default, Chromium adds up to 200 stack frames to each console message, which slows the page down. We only use the first.
    protocol.tell('Runtime.setMaxCallStackSizeToCapture', { size: 1 })
    this.messages.attach(protocol)
    const { additionalArguments = [] } = this.#preferences
    // `loadURL` waits for this, so the first document already gets the preload script. If the
    // installation fails, the page counts as destroyed, which also rejects the waiting calls.
    installPageScripts(protocol, {
      page: this.id,
      preload: this.#readPreload(),
      arguments: additionalArguments,
      onFrameKey: (input) => this.allows('before-input-event', input),
    }).then(
      () => this.#opened.resolve(protocol),
      () => this.markDestroyed(),
    )
  }
  /**
   * An unreadable preload script doesn't stop the window from opening. The page then loads without
   * it, and the application is told by an event.
   */
  #readPreload(): string | undefined {
    const { preload } = this.#preferences
    try {
      return preload && readFileSync(preload, 'utf8')
    } catch (error) {
      // Deferred, so that listeners don't run in the middle of `attach`.
      setImmediate(() => this.emit('preload-error', {}, preload, error))
      return undefined
    }
  }

  #follow(protocol: Session): void {
    const isMain = (frameId: string) => frameId === this.frameId
    protocol
      .on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
        // The protocol has the two types `sameDocument` and `historySameDocument`. The second is
        // only found because the case is ignored.
        const isSameDocument = /sameDocument/i.test(navigationType)
        const address = toApplication(url)
        const details = {
          url: address,
          isSameDocument,
          isMainFrame: isMain(frameId),
          frame: isMain(frameId) ? this.mainFrame : null,
        }
        // The values are passed twice, as fields of the first argument and as separate arguments,
        // so that listeners can use either form.
        this.emit('did-start-navigation', details, address, isSameDocument, isMain(frameId))
      })
      .on('Page.frameNavigated', ({ frame }) => {
        // Frames inside the page must not replace the address of the main document.
        if (!isMain(frame.id)) return
        this.#url = toApplication(frame.url)
        // The protocol's event carries no HTTP status, so listeners get this fixed one.
        this.emit('did-navigate', {}, this.#url, 200, 'OK')
      })
      .on('Page.navigatedWithinDocument', ({ frameId, url }) => {
        const address = toApplication(url)
        // Set before the event, so that `getURL` already gives the new address in a listener.
        // Inner frames are reported too, but don't change it.
        if (isMain(frameId)) this.#url = address
        this.emit('did-navigate-in-page', {}, address, isMain(frameId))
      })
      .on('Page.domContentEventFired', () => {
        // Chromium ignores "beforeunload" handlers in a page without user interaction, so one is simulated.
        if (hasCloseButton()) protocol.tell('Runtime.evaluate', { expression: '0', userGesture: true })
        this.emit('dom-ready', {})
      })
      .on('Page.loadEventFired', () => this.emit('did-finish-load', {}))
      .on('Page.frameStartedLoading', ({ frameId }) => isMain(frameId) && this.#setLoading(true))
      .on('Page.frameStoppedLoading', ({ frameId }) => isMain(frameId) && this.#setLoading(false))
      .on('Page.lifecycleEvent', ({ name, frameId }) => {
        // Ignore the empty document with which every window starts.
        if (!isMain(frameId) || !this.#url.includes('://')) return
        // A page without visible content never paints, so its load event counts as well.
        if (name === 'firstContentfulPaint' || name === 'load') this.emit('painted')
        if (name === 'networkIdle') this.emit('settled')
      })
      .on('Inspector.targetReloadedAfterCrash', () => (this.#isCrashed = false))
      .on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
        this.#reportConsole(type, args.map(consoleText).join(' '), stackTrace?.callFrames[0])
      })
      .on('Runtime.exceptionThrown', ({ exceptionDetails: details }) =>
        this.#reportConsole('error', `Uncaught ${details.exception?.description ?? details.text}`, details),
      )
  }

  #reportConsole(type: string, message: string, at?: Fields): void {
    const level = { error: 3, assert: 3, warning: 2, debug: 0 }[type] ?? 1
    const [lineNumber, sourceId] = [(at?.['lineNumber'] ?? -1) + 1, toApplication(at?.['url'] ?? '')]
    const details = {
      level: ['debug', 'info', 'warning', 'error'][level],
      message,
      lineNumber,
      sourceId,
      frame: this.mainFrame,
    }
    this.emit('console-message', details, level, message, lineNumber, sourceId)
  }

  #setLoading(isLoading: boolean): void {
    // Repeated reports of the same state are dropped, so start and stop events alternate.
    if (this.#isLoading === isLoading) return
    this.#isLoading = isLoading
    this.emit(isLoading ? 'did-start-loading' : 'did-stop-loading', {})
  }

  // Messages from the page's guards

  #hear({ kind, values }: Told): void {
    // Handles messages that get no return value, unlike those in `#answer`. A held key is the
    // exception in spirit: its answer is sent as a separate message.
    if (kind === 'preload-error') this.emit('preload-error', {}, this.#preferences.preload, values[0])
    else if (kind === 'new-window') this.openWindow(...(values as [string, string, HandlerDetails['disposition']]))
    else if (kind === 'held-key') {
      const input = values[0] as KeyInput
      // The key is only released if no listener prevented it. Otherwise the page hears nothing
      // more about it.
      if (this.allows('before-input-event', input)) this.messages.send({ kind: 'free-key', input })
    } else if (kind === 'context-menu') {
      const click = values[0] as ContextMenuParams
      const addresses = { linkURL: toApplication(click.linkURL), srcURL: toApplication(click.srcURL) }
      const { misspelling } = records
      // The misspelling comes from the shared `records`, not from the click. Outside editable
      // fields, or if there is none, the menu gets an empty word and no suggestions.
      const spelling = click.isEditable && misspelling
      const { word: misspelledWord, suggestions: dictionarySuggestions } = spelling || { word: '', suggestions: [] }
      this.emit(
        'context-menu',
        {},
        { ...click, ...addresses, frame: this.mainFrame, misspelledWord, dictionarySuggestions },
      )
    }
  }

  /** Returns whether the page may continue. */
  #answer({ kind, values }: Asked): boolean {
    // For a key the value is the input itself. For a navigation it is the address, which must be
    // translated before listeners see it.
    if (kind === 'key') return this.allows('before-input-event', values[0])
    const url = toApplication(values[0] as string)
    // The event carries the details as its own fields, and listeners call its `preventDefault` to
    // keep the page where it is.
    const event = cancellable({ url, isSameDocument: false, isMainFrame: true, frame: this.mainFrame })
    this.emit('will-navigate', event, url, false, true)
    return !event.defaultPrevented
  }

  setWindowOpenHandler(handler: (details: HandlerDetails) => WindowOpenHandlerResponse): void {
    this.#openHandler = handler
  }
  /**
   * The handler is called for its decision and for whatever it does itself, such as opening the
   * address elsewhere. No window is created here, even if it allows one.
   */
  openWindow(address: string, frameName: string, disposition: HandlerDetails['disposition']): void {
    const url = toApplication(address)
    const referrer = { url: this.#url, policy: 'strict-origin-when-cross-origin' } as const
    const { action } = this.#openHandler({ url, frameName, disposition, features: '', referrer })
    if (action === 'allow') console.warn(`[desktop-shell] Pages cannot open windows of their own here: ${url}`)
  }

  // Loading and navigation

  async loadURL(address: string): Promise<void> {
    const url = toBrowser(address)
    // Request rules and permissions must be in place before the document's first request, and the
    // scripts before its first code. `applied` is read at this moment, so filters set later are
    // not waited for.
    const [protocol] = await Promise.all([
      this.#opened.promise,
      this.session.webRequest.applied,
      this.session.applyPermissions(address),
    ])
    // Must come before the command that leaves the page, as in `reload` and in the window's
    // `close`.
    this.messages.letLeave()
    // The listeners are added before navigating, because the load can finish before the answer to
    // the command arrives. A window closed during the load also resolves the promise, which would
    // otherwise stay pending.
    const loaded = new Promise<void>((finish) => {
      this.once('did-finish-load', () => finish())
      this.once('destroyed', () => finish())
    })
    const { errorText } = await protocol.send('Page.navigate', { url })
    if (!errorText) return loaded
    // For example, `net::ERR_CONNECTION_REFUSED` becomes `ERR_CONNECTION_REFUSED` with code -102.
    // A name that isn't in the table gets -2.
    const name = (errorText as string).replace('net::', '')
    const code = loadErrors[name] ?? -2
    this.emit('did-fail-load', {}, code, name, address, true)
    // As in Node's system errors, `code` holds the name and `errno` the number.
    throw Object.assign(new Error(`${name} (${code}) loading '${address}'`), { code: name, errno: code, url: address })
  }
  loadFile(path: string, { hash, search }: { hash?: string; search?: string } = {}): Promise<void> {
    // A relative path starts at the application's folder, and an absolute one is kept. The query
    // and hash are set on the URL afterwards, because a "?" or "#" within the path would be
    // escaped as part of a file name.
    const url = pathToFileURL(resolve(settings.folder, path))
    if (search) url.search = search
    if (hash) url.hash = hash
    return this.loadURL(url.href)
  }
  reload(): void {
    this.messages.letLeave()
    this.#protocol?.tell('Page.reload')
  }
  reloadIgnoringCache(): void {
    this.messages.letLeave()
    this.#protocol?.tell('Page.reload', { ignoreCache: true })
  }
  stop(): void {
    this.#protocol?.tell('Page.stopLoading')
  }

  getURL = (): string => this.#url
  getTitle = (): string => this.#title
  isLoading = (): boolean => this.#isLoading
  isDestroyed = (): boolean => this.#isDestroyed
  isCrashed = (): boolean => this.#isCrashed
  getType = (): 'window' => 'window'

  send(channel: string, ...values: unknown[]): void {
    // Messages to a closed page are dropped silently, so callers need no check of their own.
    if (!this.#isDestroyed) this.messages.send({ kind: 'message', channel, values })
  }

  /**
   * Waits until the page is attached. It rejects if the window closes before that.
   */
  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    return (await this.#opened.promise).evaluate(code, { userGesture })
  }
  async capturePage() {
    const { data } = await (await this.#opened.promise).send('Page.captureScreenshot')
    return nativeImage.createFromBuffer(Buffer.from(data, 'base64'))
  }
  downloadURL(url: string): void {
    void desktop.browser.then((browser) => downloadAddress(browser, join(browser.profile, 'Arriving'), url, this))
  }
  forcefullyCrashRenderer(): void {
    this.#protocol?.tell('Page.crash')
  }
  openDevTools = (): void => note('webContents.openDevTools')
  closeDevTools = (): void => note('webContents.closeDevTools')
  isDevToolsOpened = (): boolean => false

  // Zoom: Chromium keeps one level for all pages of an origin, like Electron

  getZoomLevel = (): number => this.#zoomLevel
  /**
   * Each level multiplies the size by 1.2, so level 2 gives 1.44 and level 0 gives 1.
   * `setZoomFactor` is the inverse: a factor of 1.44 gives level 2.
   */
  getZoomFactor = (): number => 1.2 ** this.#zoomLevel
  setZoomFactor = (factor: number): void => this.setZoomLevel(Math.log(factor) / Math.log(1.2))
  setZoomLevel(level: number): void {
    // The stored levels change at once, so `getZoomLevel` is right for every page of this origin
    // before the browser has followed.
    for (const page of pages.values()) if (page.mainFrame.origin === this.mainFrame.origin) page.#zoomLevel = level
    void this.#inTab(`chrome.tabs.setZoom(tab.id, ${1.2 ** level})`)
  }
  /**
   * Runs code in the browser's extension context, where the name `tab` stands for the first tab of
   * this page's native window. Without a tab the code is skipped.
   */
  async #inTab(code: string): Promise<unknown> {
    const [browser, nativeId] = await Promise.all([desktop.browser, this.#nativeId])
    return browser.windows(`chrome.tabs.query({ windowId: ${nativeId} }).then(([tab]) => tab && ${code})`)
  }

  // Editing commands, which act on the focused element

  #edit(command: string): void {
    // The event names no key. It only carries the editing command, which Chromium applies to the
    // focused element.
    const key = { type: 'keyDown', commands: [command] }
    this.#protocol?.tell('Input.dispatchKeyEvent', key)
  }
  undo = (): void => this.#edit('undo')
  redo = (): void => this.#edit('redo')
  cut = (): void => this.#edit('cut')
  copy = (): void => this.#edit('copy')
  paste = (): void => this.#edit('paste')
  delete = (): void => this.#edit('delete')
  selectAll = (): void => this.#edit('selectAll')
  replaceMisspelling(text: string): void {
    void this.executeJavaScript(replaceWord(records.misspelling?.word ?? '', text))
  }
  copyImageAt(x: number, y: number): void {
    this.#copyImage(imageAt(x, y)).catch((error: unknown) =>
      console.warn('[desktop-shell] The image was not copied:', error),
    )
  }
  async #copyImage(image: string): Promise<void> {
    const url = String(await this.executeJavaScript(`${image}.currentSrc`))
    // The page can read its own `blob:` and `data:` addresses, so the image element is used
    // directly. Any other image is read through the protocol and handed to the script as data,
    // because its origin may forbid reading.
    const isOwn = /^(?:blob|data):/.test(url)
    await this.executeJavaScript(copyImage(isOwn ? image : imageFile(await this.#loadedFile(url))), true)
  }
  /** Returns a file that the page has loaded, in base64. Unlike the page's scripts, this can read files of other origins. */
  async #loadedFile(url: string): Promise<string> {
    const protocol = await this.#opened.promise
    const { frameTree } = await protocol.send('Page.getFrameTree')
    // The content is looked up among the resources of the main frame.
    const { content } = await protocol.send('Page.getResourceContent', { frameId: frameTree.frame.id, url })
    return content
  }

  // Internal functions

  /** Makes the current document's requests use filters that were added after it was loaded. */
  renewRequestRoute(): void {
    // The pattern matches no real request, so nothing is held between the two commands.
    this.#protocol?.tell('Fetch.enable', { patterns: [{ urlPattern: 'none:' }] })
    this.#protocol?.tell('Fetch.disable')
  }
  /** Resolves when the page's process responds. */
  answers(): Promise<unknown> {
    // The expression does nothing. If the page hangs, the promise stays pending, so callers need a
    // time limit of their own.
    return this.#opened.promise.then((protocol) => protocol.send('Runtime.evaluate', { expression: '0' }))
  }
  setTitle(title: string): void {
    if (this.#title === title) return
    // Stored before the event, so preventing the event doesn't undo it here. It only keeps the
    // window from taking over the title.
    this.#title = title
    this.emit('page-title-updated', cancellable(), title, true)
  }
  /**
   * Repeated reports of one crash are ignored until the protocol announces that the page was
   * reloaded, which resets the flag.
   */
  markCrashed(reason: string, exitCode: number): void {
    if (this.#isCrashed) return
    this.#isCrashed = true
    this.messages.forgetDocument()
    this.emit('render-process-gone', {}, { reason, exitCode })
  }
  /**
   * Can be called repeatedly, because only the first call has an effect. The flag is set first, so
   * that listeners already see a destroyed page. Rejecting has no effect if the page was already
   * open, and `destroyed` then ends a pending `loadURL`.
   */
  markDestroyed(): void {
    if (this.#isDestroyed) return
    this.#isDestroyed = true
    pages.delete(this.id)
    this.messages.close()
    this.#opened.reject(new Error('The window was closed'))
    this.emit('destroyed')
  }
}

export const webContents = {
  fromId: (id: number): WebContents | undefined => pages.get(id),
  getAllWebContents: (): WebContents[] => [...pages.values()],
}
