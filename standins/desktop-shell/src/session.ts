import { Emitter } from './events.ts'
import { note } from './records.ts'

type Handler = ((...values: never[]) => unknown) | null

/** All windows share one session, the profile of the browser. */
class Session extends Emitter {
  readonly webRequest = {
    onBeforeSendHeaders: (...values: unknown[]): void => note('webRequest.onBeforeSendHeaders', ...values),
    onHeadersReceived: (...values: unknown[]): void => note('webRequest.onHeadersReceived', ...values),
    onBeforeRequest: (...values: unknown[]): void => note('webRequest.onBeforeRequest', ...values),
  }
  readonly protocol = { handle: (scheme: string): void => note('protocol.handle', scheme) }

  setPermissionRequestHandler = (handler: Handler): void => note('session.setPermissionRequestHandler', handler)
  setPermissionCheckHandler = (handler: Handler): void => note('session.setPermissionCheckHandler', handler)
  setDevicePermissionHandler = (handler: Handler): void => note('session.setDevicePermissionHandler', handler)
  addWordToSpellCheckerDictionary(word: string): boolean {
    note('session.addWordToSpellCheckerDictionary', word)
    return true
  }
  setSpellCheckerLanguages = (languages: string[]): void => note('session.setSpellCheckerLanguages', languages)
}

const defaultSession = new Session()
export const session = { defaultSession, fromPartition: (_name: string) => defaultSession }
