const refused = /^(?:javascript|data|vbscript):/i
const scheme = /^[a-z][a-z\d+.-]*:/i
const email = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/** Completes an address that was typed without "https://", for example. Returns "" if it is empty or unsafe. */
export function normalizeUrl(input: string): string {
  const entry = input.trim()
  if (!entry || refused.test(entry.replace(/[\p{Cc}\s]/gu, ''))) return ''
  if (entry.startsWith('//')) return `https:${entry}`
  if (entry.startsWith('/') || scheme.test(entry)) return entry
  return email.test(entry) ? `mailto:${entry}` : `https://${entry}`
}
