import type { Rectangle } from 'electron'
import type { Browser } from './browser.ts'
import { deferred } from './deferred.ts'
import { Emitter } from './events.ts'
import { type WebPreferences, WebContents } from './web-contents.ts'

export interface WindowOptions extends Partial<Rectangle> {
  title?: string
  show?: boolean
  minWidth?: number
  minHeight?: number
  fullscreen?: boolean
  webPreferences?: WebPreferences
}
type Shape = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

const windows = new Map<number, BrowserWindow>()
/** Filled by the application once the browser runs. */
export const desktop: { browser?: Promise<Browser>; windowCreated(window: BrowserWindow): void; allClosed(): void } = {
  windowCreated() {},
  allClosed() {},
}
let lastId = 0

export class BrowserWindow extends Emitter {
  readonly id = ++lastId
  readonly webContents: WebContents
  #bounds: Rectangle
  #normalBounds: Rectangle
  #shape: Shape = 'normal'
  #visible = false
  #destroyed = false
  #title: string
  #targetId = ''
  #nativeId = deferred<number>()

  constructor(options: WindowOptions = {}) {
    super()
    const { x = 100, y = 60, width = 800, height = 600, title = '', webPreferences = {}, show = true } = options
    this.#title = title
    this.#bounds = this.#normalBounds = { x, y, width, height }
    this.webContents = new WebContents(webPreferences)
    this.#nativeId.promise.catch(() => {})
    windows.set(this.id, this)
    this.webContents.once('painted', () => this.emit('ready-to-show', {}))
    void this.#open()
    desktop.windowCreated(this)
    if (show) this.show()
  }

  async #open(): Promise<void> {
    const browser = await desktop.browser
    if (!browser || this.#destroyed) return
    const { x, y, width, height } = this.#bounds
    const { session, targetId, nativeId } = await browser.open(`w${this.id}`, { left: x, top: y, width, height })
    this.#targetId = targetId
    this.webContents.attach(session)
    this.#nativeId.resolve(await nativeId)
  }

  loadURL = (url: string): Promise<void> => this.webContents.loadURL(url)
  loadFile = (path: string, options?: { hash?: string; search?: string }): Promise<void> =>
    this.webContents.loadFile(path, options)

  show(): void {
    this.#visible = true
    this.emit('show', {})
  }
  isVisible = (): boolean => this.#visible
  isDestroyed = (): boolean => this.#destroyed
  getBounds = (): Rectangle => ({ ...this.#bounds })
  getTitle = (): string => this.#title

  close(): void {
    if (this.#destroyed || !this.allows('close')) return
    this.destroy()
  }
  destroy(): void {
    if (this.#destroyed) return
    const target = this.#targetId
    void desktop.browser?.then(({ root }) => target && root.tell('Target.closeTarget', { targetId: target }))
    this.markClosed()
  }
  markClosed(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    windows.delete(this.id)
    this.webContents.markDestroyed()
    this.emit('closed')
    if (!windows.size) desktop.allClosed()
  }
  static getAllWindows = (): BrowserWindow[] => [...windows.values()]
  static fromId = (id: number): BrowserWindow | null => windows.get(id) ?? null
  static fromWebContents = (page: WebContents): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find((window) => window.webContents === page) ?? null
  static ofTarget = (targetId: string): BrowserWindow | undefined =>
    BrowserWindow.getAllWindows().find((window) => window.#targetId === targetId)
}
