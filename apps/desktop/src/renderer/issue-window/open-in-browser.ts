import type { RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import { openExternal } from '@quorvel/views/platform/open-external.ts'

/** Shows what this window has no page for. */
export function openInBrowser(path: string, runtimeConfig: RuntimeConfigResult): void {
  // An address elsewhere is opened as it stands; a page of the app needs the server that has it.
  if (!path.startsWith('/')) openExternal(path)
  else if (runtimeConfig.ok) openExternal(runtimeConfig.config.appUrl + path)
}
