/** Whoever builds a release sets the host. */
const DEFAULT_PUBLIC_APP_URL = `https://${import.meta.env['VITE_HOSTED_SERVER'] || 'quorvel.example'}/quorvel`

function hostAndPath(address: string): string | undefined {
  const absolute = address.includes('://') ? address : `https://${address}`
  if (!URL.canParse(absolute)) return undefined
  const { host, pathname } = new URL(absolute)
  return host && host + pathname.replace(/\/+$/, '')
}

/** What stands before the address of a workspace, from the web address that the server told. */
export const workspaceUrlHost = (daemonAppUrl: string): string =>
  (daemonAppUrl.trim() && hostAndPath(daemonAppUrl.trim())) || hostAndPath(DEFAULT_PUBLIC_APP_URL)!
