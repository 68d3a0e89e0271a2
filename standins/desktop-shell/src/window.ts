/*
 * Presents native browser windows to the application as objects whose state can be read and
 * changed without waiting. The constructor returns at once, `#open` creates the native window in
 * the background, and commands queue up until its id is known. A change is recorded by `#take`,
 * which also emits the events, and sent by `#update`. When the window has been quiet for a moment,
 * `#readState` replaces the assumed state with the real one. Closing asks the application and the
 * page, and ends in `#end`, as do `destroy` and `markGone`.
 */
import type { Rectangle } from 'electron'
import { deferred } from './deferred.ts'
import { desktop, windowNews } from './desktop.ts'
import type { Fields, Session } from './devtools.ts'
import { Emitter, cancellable } from './events.ts'
import { focusedWindow, forget, giveFocus, passFocus } from './focus.ts'
import { watchForHangs } from './hang-watch.ts'
import { note } from './records.ts'
import { hasCloseButton, settings } from './settings.ts'
import { screen } from './system.ts'
import { WebContents, type WebPreferences } from './web-contents.ts'

export interface WindowOptions extends Partial<Rectangle> {
  title?: string
  show?: boolean
  minWidth?: number
  minHeight?: number
  fullscreen?: boolean
  webPreferences?: WebPreferences
}
/**
 * These are the browser's own names for window states, so they are sent and read without
 * translation.
 */
type Shape = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

/** The events for entering and leaving each window state. */
const shapeEvents: Record<Shape, { enter?: string; leave?: string }> = {
  normal: {},
  minimized: { enter: 'minimize', leave: 'restore' },
  maximized: { enter: 'maximize', leave: 'unmaximize' },
  fullscreen: { enter: 'enter-full-screen', leave: 'leave-full-screen' },
}

/** All open windows, oldest first. */
const windows = new Map<number, BrowserWindow>()
let lastId = 0

/**
 * How long to wait after the last change before reading the window's state, because the browser reports a change
 * in several steps.
 */
const quiet = 60

/**
 * A native window of the browser. Changes by the application take effect immediately and are followed by events.
 * Changes by the user or the window manager are read from the browser.
 */
export class BrowserWindow extends Emitter {
  readonly id = ++lastId
  readonly webContents: WebContents
  /**
   * The browser isn't told about the minimum. `setBounds` and `#readState` enforce it.
   */
  readonly #minimum: { width: number; height: number }
  #bounds: Rectangle
  /**
   * The bounds while the window is in its normal state. They are kept while it is maximised,
   * minimised or in full screen, and are used to return from there.
   */
  #normalBounds: Rectangle
  #shape: Shape = 'normal'
  /** The state to which a minimised window returns. */
  #restored: Shape = 'normal'
  #isVisible = false
  #isDestroyed = false
  /**
   * True from the moment the page is asked to close until it refuses or the window ends.
   */
  #isClosing = false
  #title: string
  #targetId = ''
  /**
   * The same id as in `#nativeId`, for comparisons that can't wait.
   */
  #native: number | undefined
  readonly #nativeId = deferred<number>()
  /**
   * A chain in which each command starts after the previous one. It begins with the native id, so
   * nothing is sent before the window exists.
   */
  #commands: Promise<unknown> = this.#nativeId.promise
  /**
   * The number of commands that are queued or running. While there are any, the browser's state is
   * out of date.
   */
  #busy = 0
  #settling: NodeJS.Timeout | undefined
  #protocol: Session | undefined
  #isHung = false

  constructor(options: WindowOptions = {}) {
    super()
    const { width = 800, height = 600, minWidth = 0, minHeight = 0, title = '', webPreferences = {} } = options
    const { workArea } = screen.getPrimaryDisplay()
    // Without a position the window is centred in the work area. A width of 800 in an area of 1920
    // that starts at 0 gives x = 560.
    const x = options.x ?? Math.round(workArea.x + (workArea.width - width) / 2)
    const y = options.y ?? Math.round(workArea.y + (workArea.height - height) / 2)
    this.#title = title
    this.#minimum = { width: minWidth, height: minHeight }
    this.#bounds = this.#normalBounds = { x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) }
    this.webContents = new WebContents(webPreferences)
    // The page can report `painted` more than once, for its first paint and for its load, but the
    // window becomes ready only once.
    this.webContents.once('painted', () => this.emit('ready-to-show', {}))
    this.webContents.on('page-title-updated', (event: { defaultPrevented: boolean }, text: string) => {
      this.emit('page-title-updated', event, text, true)
      // Checked after the event was passed on, so that the application's listeners can keep the
      // old title.
      if (!event.defaultPrevented) this.#title = text
    })
    // Prevents an unhandled rejection if the window is closed before it has a native id.
    this.#commands.catch(() => {})
    windows.set(this.id, this)
    windowNews.emit('created', this)
    void this.#open()
    // The browser has not opened the window yet. The state changes here at once, and the command
    // waits in the queue.
    if (options.fullscreen) this.setFullScreen(true)
    if (options.show !== false) this.show()
  }

  async #open(): Promise<void> {
    const browser = await desktop.browser
    // Closed while the browser was still starting, so no native window is needed.
    if (this.#isDestroyed) return
    const { x, y, width, height } = this.#bounds
    const { session, targetId, nativeId } = await browser.open(`w${this.id}`, { left: x, top: y, width, height })
    this.#targetId = targetId
    // Closed while the native window was being created. `destroy` didn't know the target yet, so
    // it is closed here.
    if (this.#isDestroyed) {
      browser.root.tell('Target.closeTarget', { targetId })
      return
    }
    this.webContents.attach(session, targetId, nativeId)
    this.#protocol = session
    session.on('Page.javascriptDialogOpening', ({ type }) => type === 'beforeunload' && this.#holdPage(session))
    this.#native = await nativeId
    // Starts the queued commands.
    this.#nativeId.resolve(this.#native)
    void watchForHangs(this.webContents, (isHung) => {
      this.#isHung = isHung
      if (!this.#isDestroyed && !this.webContents.isCrashed()) this.emit(isHung ? 'unresponsive' : 'responsive', {})
    })
  }

  loadURL = (url: string): Promise<void> => this.webContents.loadURL(url)
  loadFile = (path: string, options?: { hash?: string; search?: string }): Promise<void> =>
    this.webContents.loadFile(path, options)
  reload = (): void => this.webContents.reload()

  // Size and position

  getBounds = (): Rectangle => ({ ...this.#bounds })
  getNormalBounds = (): Rectangle => ({ ...this.#normalBounds })
  getContentBounds = (): Rectangle => ({ ...this.#bounds })
  getSize = (): number[] => [this.#bounds.width, this.#bounds.height]
  getPosition = (): number[] => [this.#bounds.x, this.#bounds.y]
  getMinimumSize = (): number[] => [this.#minimum.width, this.#minimum.height]
  setMinimumSize = (width: number, height: number): void => void Object.assign(this.#minimum, { width, height })
  setSize = (width: number, height: number): void => this.setBounds({ width, height })
  setPosition = (x: number, y: number): void => this.setBounds({ x, y })
  center(): void {
    const { workArea } = screen.getDisplayMatching(this.#bounds)
    const { width, height } = this.#bounds
    this.setBounds({
      x: Math.round(workArea.x + (workArea.width - width) / 2),
      y: Math.round(workArea.y + (workArea.height - height) / 2),
    })
  }
  /**
   * Values that are missing in the change keep their current value, and the window leaves any
   * other state for the normal one. With a minimum of 400 by 300, a request for 200 by 500 gives
   * 400 by 500.
   */
  setBounds(change: Partial<Rectangle>): void {
    const wanted = { ...this.#bounds, ...change }
    const bounds = {
      ...wanted,
      width: Math.max(wanted.width, this.#minimum.width),
      height: Math.max(wanted.height, this.#minimum.height),
    }
    this.#take('normal', bounds)
    this.#update({ left: bounds.x, top: bounds.y, width: bounds.width, height: bounds.height })
  }

  isNormal = (): boolean => this.#shape === 'normal'
  isMinimized = (): boolean => this.#shape === 'minimized'
  isMaximized = (): boolean => this.#shape === 'maximized'
  isFullScreen = (): boolean => this.#shape === 'fullscreen'
  minimize = (): void => this.#reshape('minimized')
  maximize = (): void => this.#reshape('maximized')
  unmaximize(): void {
    if (this.isMaximized()) this.#reshape('normal')
  }
  restore(): void {
    // A window that was maximised before it was minimised becomes maximised again.
    if (this.isMinimized()) this.#reshape(this.#restored)
  }
  setFullScreen(on: boolean): void {
    if (on !== this.isFullScreen()) this.#reshape(on ? 'fullscreen' : 'normal')
  }
  #reshape(shape: Shape): void {
    if (this.#isDestroyed || shape === this.#shape) return
    // The size is predicted from the display on which the normal window lies, so that `getBounds`
    // is plausible at once. `#readState` corrects it later if the window manager decided
    // otherwise.
    const { workArea, bounds } = screen.getDisplayMatching(this.#normalBounds)
    const filled = { normal: this.#normalBounds, minimized: this.#bounds, maximized: workArea, fullscreen: bounds }
    this.#take(shape, filled[shape])
    this.#update({ state: shape })
    if (shape === 'minimized') passFocus(this)
  }

  /** Sets the window's state and emits an event for each change. */
  #take(shape: Shape, { x, y, width, height }: Rectangle): void {
    const [oldShape, old] = [this.#shape, this.#bounds]
    // Only recorded on entering the minimised state. Otherwise a second report of that state would
    // overwrite it with "minimized", and `restore` would do nothing.
    if (shape === 'minimized' && oldShape !== shape) this.#restored = oldShape
    this.#shape = shape
    this.#bounds = { x, y, width, height }
    if (shape === 'normal') this.#normalBounds = this.#bounds
    // For example, maximising a smaller normal window at another position gives `maximize`,
    // `resize`, `resized`, `move` and `moved`. If nothing differs, there is no event, so reading
    // an unchanged state stays silent.
    const changes = [
      ...(shape === oldShape ? [] : [shapeEvents[oldShape].leave, shapeEvents[shape].enter]),
      (width !== old.width || height !== old.height) && 'resize',
      (width !== old.width || height !== old.height) && 'resized',
      (x !== old.x || y !== old.y) && 'move',
      (x !== old.x || y !== old.y) && 'moved',
    ]
    // Asynchronous, like the events of real windows.
    setImmediate(() => {
      // Checked before each event, because a listener can destroy the window.
      for (const name of changes) if (name && !this.#isDestroyed) this.emit(name, {})
    })
  }

  #update(change: Fields): void {
    this.#busy++
    this.#commands = this.#commands
      .then(async () =>
        (await desktop.browser).windows(
          `chrome.windows.update(${await this.#nativeId.promise}, ${JSON.stringify(change)}).then(() => 0)`,
        ),
      )
      .catch(() => {}) // the window has closed, or the window manager refused
      .finally(() => {
        // Also runs after a failed command, so the assumed state is then replaced by the real one.
        this.#busy--
        this.settle()
      })
  }

  /** Reads the window's actual state after it has stopped changing. */
  settle(): void {
    // Each call restarts the wait, so a series of changes leads to one reading after the last.
    clearTimeout(this.#settling)
    if (!this.#isDestroyed) this.#settling = setTimeout(() => void this.#readState().catch(() => {}), quiet)
  }
  async #readState(): Promise<void> {
    const browser = await desktop.browser
    const state = (await browser.windows(`chrome.windows.get(${await this.#nativeId.promise})`)) as Fields
    // Checked after the waiting, because a command may have been added meanwhile. The state just
    // read would undo that change, and the command causes another reading when it is done.
    if (this.#busy || this.#isDestroyed) return
    const bounds = { x: state['left'], y: state['top'], width: state['width'], height: state['height'] }
    // A window that was made too small is enlarged to its minimum. A hidden window is minimised in
    // the browser, and that must not be reported as minimised by the user, so it is skipped.
    const isTooSmall = bounds.width < this.#minimum.width || bounds.height < this.#minimum.height
    if (state['state'] === 'normal' && isTooSmall) this.setBounds(bounds)
    else if (state['state'] !== 'minimized' || this.#isVisible) this.#take(state['state'], bounds)
  }

  // Visibility and focus

  isVisible = (): boolean => this.#isVisible && !this.#isDestroyed
  show(): void {
    // Must come first, because `focus` ignores a window that isn't visible.
    this.showInactive()
    this.focus()
  }
  showInactive(): void {
    if (this.#isVisible || this.#isDestroyed) return
    this.#isVisible = true
    setImmediate(() => !this.#isDestroyed && this.emit('show', {}))
  }
  /** The browser can't hide a native window, so it is minimised instead. */
  hide(): void {
    if (!this.#isVisible) return
    this.#isVisible = false
    // Sent without `#take`, so the application sees a hidden window and not a minimised one.
    if (!settings.headless) this.#update({ state: 'minimized' })
    passFocus(this)
    setImmediate(() => !this.#isDestroyed && this.emit('hide', {}))
  }
  isFocused = (): boolean => focusedWindow() === this
  focus(): void {
    // A minimised window must be restored before it can get the focus.
    if (this.#isDestroyed || !this.#isVisible || this.isMinimized()) return
    giveFocus(this)
    this.#update({ focused: true })
  }
  blur = (): void => passFocus(this)
  moveTop(): void {}

  getTitle = (): string => this.#title
  setTitle(title: string): void {
    this.#title = title
  }
  /**
   * `neutral` is defined at the end of the module. That works because these fields are set when a
   * window is created, after the module has been evaluated.
   */
  readonly setIcon = neutral('setIcon')
  readonly setMenu = neutral('setMenu')
  readonly setMenuBarVisibility = neutral('setMenuBarVisibility')
  readonly setWindowButtonVisibility = neutral('setWindowButtonVisibility')
  readonly setWindowButtonPosition = neutral('setWindowButtonPosition')
  readonly setTitleBarOverlay = neutral('setTitleBarOverlay')
  readonly setBackgroundColor = neutral('setBackgroundColor')
  readonly setAlwaysOnTop = neutral('setAlwaysOnTop')
  readonly setProgressBar = neutral('setProgressBar')
  readonly flashFrame = neutral('flashFrame')

  // Closing

  isDestroyed = (): boolean => this.#isDestroyed

  /** Asks the application first, then the page. */
  close(): void {
    // A second call while the page is still being asked changes nothing.
    if (this.#isDestroyed || this.#isClosing) return
    if (!this.allows('close')) {
      windowNews.emit('stayed', this)
      return
    }
    // There is no page that could answer, so the window closes without asking it.
    if (!this.#protocol || this.#isHung || this.webContents.isCrashed()) {
      this.destroy()
      return
    }
    // Must be set before the command. `#holdPage` uses it to tell this closing from one that the
    // user started in the browser.
    this.#isClosing = true
    this.webContents.messages.letLeave()
    this.#protocol.tell('Page.close')
    // A hung page never responds, so the window is closed after a time limit.
    setTimeout(() => this.#isClosing && this.destroy(), 5000).unref()
  }
  /** Called when the page's "beforeunload" handler prevents closing. */
  #holdPage(protocol: Session): void {
    const answer = (accept: boolean) => protocol.tell('Page.handleJavaScriptDialog', { accept })
    if (!this.#isClosing && hasCloseButton()) {
      // The user clicked the window's close button, and our own guard prevented it. Ask the application first.
      answer(false)
      this.close()
      return
    }
    // Preventing this event overrides the page's objection, so the dialog is accepted and the page
    // is left. Without that, the page stays.
    const event = cancellable()
    this.webContents.emit('will-prevent-unload', event)
    answer(event.defaultPrevented)
    // The dialog can also come from a navigation. Then no closing was under way, and nothing needs
    // to be reported.
    if (event.defaultPrevented || !this.#isClosing) return
    this.#isClosing = false
    windowNews.emit('stayed', this)
  }
  /**
   * Asks neither the application nor the page. The object ends at once, without waiting for the
   * browser to close the native window.
   */
  destroy(): void {
    if (this.#isDestroyed) return
    const targetId = this.#targetId
    // If the target isn't known yet, `#open` closes it when it is.
    if (targetId) void desktop.browser.then(({ root }) => root.tell('Target.closeTarget', { targetId }))
    this.#end()
  }
  /** The native window has closed, for whatever reason. */
  markGone(): void {
    if (this.#isDestroyed) return
    // The application still gets its `close` event, but can't prevent anything, so the result is
    // ignored. If `close` was called before, it has already had the event.
    if (!this.#isClosing) this.allows('close')
    this.#end()
  }
  /**
   * The flag comes first, so that timers and listeners see a destroyed window. Rejecting the id
   * makes commands that still wait for it end quietly. `closed` comes last, when the window is no
   * longer in the list and has given up the focus.
   */
  #end(): void {
    this.#isDestroyed = true
    clearTimeout(this.#settling)
    windows.delete(this.id)
    this.#nativeId.reject(new Error('The window was closed'))
    this.webContents.markDestroyed()
    passFocus(this)
    forget(this)
    this.emit('closed')
    windowNews.emit('closed', this)
  }

  belongsTo = ({ targetId, nativeId }: { targetId?: string; nativeId?: number }): boolean =>
    (targetId !== undefined && targetId === this.#targetId) || (nativeId !== undefined && nativeId === this.#native)

  static getAllWindows = (): BrowserWindow[] => [...windows.values()]
  static getFocusedWindow = (): BrowserWindow | null => focusedWindow() ?? null
  static fromId = (id: number): BrowserWindow | null => windows.get(id) ?? null
  /**
   * Returns `null` for a page without a window, and also after the window has closed.
   */
  static fromWebContents = (page: unknown): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find((window) => window.webContents === page) ?? null
}

/** Finds the window of a browser target or native window id. */
export const windowOf = (has: { targetId?: string; nativeId?: number }): BrowserWindow | undefined =>
  BrowserWindow.getAllWindows().find((window) => window.belongsTo(has))

/**
 * Creates a method that changes nothing in the window and only records its name and arguments.
 */
const neutral =
  (name: string) =>
  (...values: unknown[]): void =>
    note(`BrowserWindow.${name}`, ...values)
