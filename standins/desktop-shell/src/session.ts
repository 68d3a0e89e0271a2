import { desktop } from './desktop.ts'
import { Emitter } from './events.ts'
import { note } from './records.ts'
import { origin } from './protocol.ts'
import { WebRequest } from './web-request.ts'

type RequestHandler = Parameters<Electron.Session['setPermissionRequestHandler']>[0]
type CheckHandler = Parameters<Electron.Session['setPermissionCheckHandler']>[0]
type Permission = Parameters<NonNullable<RequestHandler>>[1]

/** Chromium's names for the permissions. */
const permissions: { name: Permission; media?: 'audio' | 'video'; browser: string }[] = [
  { name: 'media', media: 'audio', browser: 'audioCapture' },
  { name: 'media', media: 'video', browser: 'videoCapture' },
  { name: 'notifications', browser: 'notifications' },
  { name: 'geolocation', browser: 'geolocation' },
  { name: 'clipboard-read', browser: 'clipboardReadWrite' },
  { name: 'clipboard-sanitized-write', browser: 'clipboardSanitizedWrite' },
  { name: 'display-capture', browser: 'displayCapture' },
  { name: 'idle-detection', browser: 'idleDetection' },
  { name: 'local-fonts', browser: 'localFonts' },
  { name: 'midi', browser: 'midi' },
  { name: 'storage-access', browser: 'storageAccess' },
  { name: 'persistent-storage', browser: 'durableStorage' },
  { name: 'local-network-access', browser: 'localNetworkAccess' },
  { name: 'local-network', browser: 'localNetwork' },
  { name: 'loopback-network', browser: 'loopbackNetwork' },
]

/** The handlers are called before the page has loaded. */
const noPage = undefined as never

/** All windows share one session, which is the browser's profile. */
class Session extends Emitter {
  readonly webRequest = new WebRequest()
  #requestHandler: RequestHandler = null
  #checkHandler: CheckHandler = null
  #isApplied = false

  setPermissionRequestHandler(handler: RequestHandler): void {
    this.#requestHandler = handler
    this.#isApplied = false
  }
  setPermissionCheckHandler(handler: CheckHandler): void {
    this.#checkHandler = handler
    this.#isApplied = false
  }

  /**
   * Chromium expects a fixed list of permissions, while Electron asks both handlers at each use. So they are asked about
   * each permission before a page is loaded. Returns when the list is in force.
   */
  async applyPermissions(requestingUrl: string): Promise<void> {
    if (this.#isApplied) return
    this.#isApplied = true
    const granted = permissions.filter((permission) => this.#isAllowed(permission, requestingUrl))
    const { root } = await desktop.browser
    await root.send('Browser.grantPermissions', { origin, permissions: granted.map(({ browser }) => browser) })
  }
  #isAllowed({ name, media }: (typeof permissions)[number], requestingUrl: string): boolean {
    const { protocol, host } = new URL(requestingUrl)
    const details = { isMainFrame: true, requestingUrl }
    const check = { ...details, ...(media && { mediaType: media }) }
    if (this.#checkHandler && !this.#checkHandler(noPage, name, `${protocol}//${host}`, check)) return false
    let isAllowed = !this.#requestHandler
    const request = { ...details, ...(media && { mediaTypes: [media] }) }
    this.#requestHandler?.(noPage, name, (answer) => (isAllowed = answer), request)
    return isAllowed
  }
  async clearCache(): Promise<void> {
    await (await desktop.browser).windows('chrome.browsingData.removeCache({})')
  }
  async clearData({ dataTypes = [] }: Electron.ClearDataOptions = {}): Promise<void> {
    const types = JSON.stringify(Object.fromEntries(dataTypes.map((type) => [type, true])))
    await (await desktop.browser).windows(`chrome.browsingData.remove({}, ${types})`)
  }
  /** Does nothing: the browser writes the storage of pages within a second (see `launch`). */
  flushStorageData = (): void => {}
  setDevicePermissionHandler = (handler: unknown): void => note('session.setDevicePermissionHandler', handler)

  addWordToSpellCheckerDictionary(word: string): boolean {
    note('session.addWordToSpellCheckerDictionary', word)
    return true
  }
  setSpellCheckerLanguages = (languages: string[]): void => note('session.setSpellCheckerLanguages', languages)
}

export const defaultSession = new Session()
export const session = { defaultSession, fromPartition: (_name: string) => defaultSession }
