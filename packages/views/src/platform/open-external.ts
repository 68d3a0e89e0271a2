import { desktopAPI } from './desktop-bridge.ts'

interface OpenExternalOptions {
  /** Navigate in the same browser window. For addresses that arrive after a request, when a popup blocker would stop a new one. */
  webTarget?: 'new-tab' | 'same-tab'
}

/** Opens a web address outside the application. */
export function openExternal(url: string, { webTarget = 'new-tab' }: OpenExternalOptions = {}): void {
  if (typeof window === 'undefined') return
  const api = desktopAPI()
  if (api?.openExternal) api.openExternal(url).catch(() => {}) // the main process logs it
  // The desktop application validates the scheme itself. In a browser, an address from a server could be a `javascript:` URL.
  else if (!isWebAddress(url)) return
  else if (webTarget === 'same-tab') window.location.assign(url)
  else window.open(url, '_blank', 'noopener,noreferrer')
}

const isWebAddress = (url: string) =>
  URL.canParse(url, window.location.href) && /^https?:$/.test(new URL(url, window.location.href).protocol)
