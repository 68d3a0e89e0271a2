/** Shortens a URL but keeps its host name. */
export function truncateUrl(url: string, max = 48): string {
  if (url.length <= max) return url
  if (!URL.canParse(url)) return `${url.slice(0, max - 1)}…`
  const { length } = new URL(url).origin
  const rest = url.slice(length)
  return rest.length <= 10 ? url : `${url.slice(0, length)}${rest.slice(0, Math.max(0, max - length - 1))}…`
}
