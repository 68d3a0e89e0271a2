import type { DesktopGlobals } from '@quorvel/core/desktop/bridge.ts'

declare global {
  // The page bridge has put them there before the page's first line runs; a plain browser and tests have none of them.
  interface Window extends DesktopGlobals {}
}
