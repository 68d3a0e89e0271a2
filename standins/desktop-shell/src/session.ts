import { desktop } from './desktop.ts'
import { Emitter } from './events.ts'
import { note } from './records.ts'
import { origin } from './server.ts'
import { WebRequest } from './web-request.ts'

type PermissionHandler = Parameters<Electron.Session['setPermissionRequestHandler']>[0]

type Permission = Parameters<NonNullable<PermissionHandler>>[1]

/** Chromium's names for the permissions. */
const permissions: { name: Permission; media?: string; browser: string }[] = [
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
]

/** The handler is called before any page exists. */
const noPage = undefined as never

/** All windows share one session, which is the browser's profile. */
class Session extends Emitter {
  readonly webRequest = new WebRequest()

  /**
   * Chromium expects a fixed list of permissions. So the handler is asked about each permission now, on behalf of
   * the application's page.
   */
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
  /** Only recorded: Electron calls this handler for each check, but here the list above already decides. */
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
