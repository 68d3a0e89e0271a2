import { desktopAPI } from './desktop-bridge.ts'

interface OpenExternalOptions {
  /** In a browser, where a new window would be stopped: for addresses that come out of a request. */
  webTarget?: 'new-tab' | 'same-tab'
}

/** Opens an address outside the application. */
export function openExternal(url: string, { webTarget = 'new-tab' }: OpenExternalOptions = {}): void {
  if (typeof window === 'undefined') return
  const open = desktopAPI()?.openExternal
  if (open) void open(url)
  else if (webTarget === 'same-tab') window.location.assign(url)
  else window.open(url, '_blank', 'noopener,noreferrer')
}
