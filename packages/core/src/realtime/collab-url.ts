/** The address for writing documents together: a neighbour of the realtime address. */
export function collabUrlFromWsUrl(wsUrl: string): string {
  const address = new URL(wsUrl, globalThis.location?.href ?? 'http://localhost')
  // An address can't change between web and socket schemes by its `protocol`.
  const url = new URL(address.href.replace(/^http/, 'ws'))
  url.pathname = `${url.pathname.replace(/\/ws\/?$/, '').replace(/\/$/, '')}/collab`
  url.search = ''
  return url.href
}
