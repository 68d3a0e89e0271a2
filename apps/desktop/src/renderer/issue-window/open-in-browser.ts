import type { RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import { openExternal } from '@quorvel/views/platform/open-external.ts'

/** Opens a path or URL for which this window has no page. */
export function openInBrowser(path: string, runtimeConfig: RuntimeConfigResult): void {
  // An external URL is opened as is. A path needs the server's web address in front.
  if (!path.startsWith('/')) openExternal(path)
  else if (runtimeConfig.ok) openExternal(runtimeConfig.config.appUrl + path)
}
