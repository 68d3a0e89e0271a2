const refused = /^(?:javascript|data|vbscript):/i
const scheme = /^[a-z][a-z\d+.-]*:/i
const email = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/** Completes a URL that was typed for a link. Returns "" if it is empty or unsafe. The caller then removes the link. */
export function normalizeUrl(input: string): string {
  const entry = input.trim()
  if (!entry || refused.test(entry.replace(/[\p{Cc}\s]/gu, ''))) return ''
  if (entry.startsWith('//')) return `https:${entry}`
  if (entry.startsWith('/') || scheme.test(entry)) return entry
  return email.test(entry) ? `mailto:${entry}` : `https://${entry}`
}
