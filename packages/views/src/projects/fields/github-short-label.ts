/** Shortens a long text in the middle. */
export function midTruncate(text: string, maxLen = 40): string {
  if (text.length <= maxLen) return text
  const tail = Math.floor((maxLen - 1) / 2)
  return `${text.slice(0, maxLen - 1 - tail)}…${text.slice(text.length - tail)}`
}

const scpAddress = /^(?:[^@\s/]+@)?github\.com:([^/\s]+)\/([^/\s]+?)(?:\.git)?$/i
const webHosts = new Set(['github.com', 'www.github.com'])

/** Returns "owner/repository" for a GitHub URL, and any other URL unchanged. */
export function githubShortLabel(url: string): string {
  const [, owner, repository] = scpAddress.exec(url) ?? []
  if (owner && repository) return midTruncate(`${owner}/${repository}`)
  const address = URL.parse(url)
  if (!address || !webHosts.has(address.hostname)) return url
  const [first, second] = address.pathname.split('/').filter(Boolean)
  return first && second ? midTruncate(`${first}/${second.replace(/\.git$/, '')}`) : url
}
