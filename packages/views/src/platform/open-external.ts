import { desktopAPI } from './desktop-bridge.ts'

interface OpenExternalOptions {
  /** In a browser, where a new window would be stopped: for addresses that come out of a request. */
  webTarget?: 'new-tab' | 'same-tab'
}

/** Opens a web address outside the application. */
export function openExternal(url: string, { webTarget = 'new-tab' }: OpenExternalOptions = {}): void {
  if (typeof window === 'undefined') return
  const api = desktopAPI()
  if (api?.openExternal) void api.openExternal(url)
  // The desktop looks at the scheme by itself. Here an address of a server's could be a script.
  else if (!isWebAddress(url)) return
  else if (webTarget === 'same-tab') window.location.assign(url)
  else window.open(url, '_blank', 'noopener,noreferrer')
}

const isWebAddress = (url: string) =>
  URL.canParse(url, window.location.href) && /^https?:$/.test(new URL(url, window.location.href).protocol)
