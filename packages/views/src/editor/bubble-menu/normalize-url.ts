const refused = /^(?:javascript|data|vbscript):/i
const scheme = /^[a-z][a-z\d+.-]*:/i
const email = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/** The address that somebody means who types one for a link. Nothing where there must be no link. */
export function normalizeUrl(input: string): string {
  const entry = input.trim()
  if (!entry || refused.test(entry.replace(/[\p{Cc}\s]/gu, ''))) return ''
  if (entry.startsWith('//')) return `https:${entry}`
  if (entry.startsWith('/') || scheme.test(entry)) return entry
  return email.test(entry) ? `mailto:${entry}` : `https://${entry}`
}
