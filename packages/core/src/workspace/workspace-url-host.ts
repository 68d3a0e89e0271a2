/** The web address of the hosted service, which can be set at build time. */
const DEFAULT_PUBLIC_APP_URL = `https://${import.meta.env['VITE_HOSTED_SERVER'] || 'quorvel.example'}/quorvel`

function hostAndPath(address: string): string | undefined {
  const absolute = address.includes('://') ? address : `https://${address}`
  if (!URL.canParse(absolute)) return undefined
  const { host, pathname } = new URL(absolute)
  return host && host + pathname.replace(/\/+$/, '')
}

/** The host shown before a workspace's slug, taken from the server's web URL. */
export const workspaceUrlHost = (daemonAppUrl: string): string =>
  (daemonAppUrl.trim() && hostAndPath(daemonAppUrl.trim())) || hostAndPath(DEFAULT_PUBLIC_APP_URL)!
