import type { DesktopAPI, DesktopGlobals, Unsubscribe } from '@quorvel/core/desktop/bridge.ts'
import type { SignInToken } from '../shared/channels.ts'

declare global {
  // Set by the preload script. Undefined in a plain browser and in tests.
  interface Window extends DesktopGlobals {
    desktopAPI?: DesktopAPI & {
      onAuthToken(callback: (token: string, source: SignInToken['source']) => void): Unsubscribe
    }
  }
}
