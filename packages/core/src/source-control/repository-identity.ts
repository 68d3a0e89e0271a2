export const GITHUB_HOST = 'github.com'

/** "git@host:owner/name.git", which is no URL. */
const shortSshAddress = /^(?:[^@\s/]+@)?([^:\s/]+):(.+)$/
const defaultPorts: Record<string, string> = { 'https:': '443', 'http:': '80', 'ssh:': '22', 'git:': '9418' }

function hostAndPath(address: string): [host: string, path: string] | undefined {
  const short = address.includes('://') ? null : shortSshAddress.exec(address)
  if (short) return [short[1]!, short[2]!]
  const url = URL.parse(address)
  if (!url) return undefined
  const port = url.port && url.port !== defaultPorts[url.protocol] ? `:${url.port}` : ''
  return [url.hostname + port, url.pathname]
}

/** Host and path, by which the HTTPS and SSH addresses of one repository are equal. Undefined for what is no address. */
export function repositoryIdentity(address: string): string | undefined {
  const [host = '', path = ''] = hostAndPath(address.trim()) ?? []
  const name = path.replace(/^\/+|\/+$/g, '').replace(/\.git$/i, '')
  return host && name ? `${host.toLowerCase()}/${name}` : undefined
}
