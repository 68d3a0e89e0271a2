import { desktop } from './desktop.ts'
import { Emitter } from './events.ts'
import { note } from './records.ts'
import { origin } from './server.ts'
import { WebRequest } from './web-request.ts'

type PermissionHandler = Parameters<Electron.Session['setPermissionRequestHandler']>[0]

type Permission = Parameters<NonNullable<PermissionHandler>>[1]

/** The browser's names for what an application may be asked to allow. */
const permissions: { name: Permission; media?: string; browser: string }[] = [
  { name: 'media', media: 'audio', browser: 'audioCapture' },
  { name: 'media', media: 'video', browser: 'videoCapture' },
  { name: 'notifications', browser: 'notifications' },
  { name: 'geolocation', browser: 'geolocation' },
  { name: 'clipboard-read', browser: 'clipboardReadWrite' },
  { name: 'clipboard-sanitized-write', browser: 'clipboardSanitizedWrite' },
  { name: 'display-capture', browser: 'displayCapture' },
  { name: 'idle-detection', browser: 'idleDetection' },
  { name: 'midi', browser: 'midi' },
  { name: 'storage-access', browser: 'storageAccess' },
]

/** Asked before any page exists. */
const noPage = undefined as never

/** All windows share one session, the profile of the browser. */
class Session extends Emitter {
  readonly webRequest = new WebRequest()

  /** The browser takes a list, not a question: the handler is asked about each permission now, for the application's own page. */
  setPermissionRequestHandler(handler: PermissionHandler): void {
    const granted: string[] = []
    for (const { name, media, browser } of permissions) {
      const details = {
        isMainFrame: true,
        requestingUrl: `${origin}/index.html`,
        ...(media && { mediaTypes: [media] }),
      }
      const answer = (isAllowed: boolean) => {
        if (isAllowed) granted.push(browser)
      }
      if (handler) handler(noPage, name, answer, details)
      else answer(true)
    }
    void desktop.browser.then(({ root }) => root.tell('Browser.grantPermissions', { origin, permissions: granted }))
  }
  /** Asked synchronously by the real shell; here the list above has settled it. */
  setPermissionCheckHandler = (handler: unknown): void => note('session.setPermissionCheckHandler', handler)
  setDevicePermissionHandler = (handler: unknown): void => note('session.setDevicePermissionHandler', handler)

  addWordToSpellCheckerDictionary(word: string): boolean {
    note('session.addWordToSpellCheckerDictionary', word)
    return true
  }
  setSpellCheckerLanguages = (languages: string[]): void => note('session.setSpellCheckerLanguages', languages)
}

export const defaultSession = new Session()
export const session = { defaultSession, fromPartition: (_name: string) => defaultSession }
