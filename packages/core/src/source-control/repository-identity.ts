export const GITHUB_HOST = 'github.com'

/** Matches "git@host:owner/name.git", which URL parsers reject. */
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

/** Host and path of a repository, the same for its HTTPS and SSH addresses. Undefined for an invalid address. */
export function repositoryIdentity(address: string): string | undefined {
  const [host = '', path = ''] = hostAndPath(address.trim()) ?? []
  const name = path.replace(/^\/+|\/+$/g, '').replace(/\.git$/i, '')
  return host && name ? `${host.toLowerCase()}/${name}` : undefined
}
