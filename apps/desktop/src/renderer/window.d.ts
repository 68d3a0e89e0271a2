import type { DesktopAPI, DesktopGlobals, Unsubscribe } from '@quorvel/core/desktop/bridge.ts'
import type { SignInToken } from '../shared/channels.ts'

declare global {
  // The page bridge has put them there before the page's first line runs; a plain browser and tests have none of them.
  interface Window extends DesktopGlobals {
    desktopAPI?: DesktopAPI & {
      onAuthToken(callback: (token: string, source: SignInToken['source']) => void): Unsubscribe
    }
  }
}
