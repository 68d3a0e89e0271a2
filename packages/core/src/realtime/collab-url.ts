/** The URL for live editing, derived from the realtime URL. */
export function collabUrlFromWsUrl(wsUrl: string): string {
  const address = new URL(wsUrl, globalThis.location?.href ?? 'http://localhost')
  // The `protocol` setter can't switch between http and ws schemes.
  const url = new URL(address.href.replace(/^http/, 'ws'))
  url.pathname = `${url.pathname.replace(/\/ws\/?$/, '').replace(/\/$/, '')}/collab`
  url.search = ''
  return url.href
}
