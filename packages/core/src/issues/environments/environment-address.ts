/** Host and port of an address; the whole text when it is none. */
export const displayHost = (url: string): string => (URL.canParse(url) && new URL(url).host) || url

/** Whether an address leads to the machine on which it is opened. */
export function isLoopbackUrl(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { hostname } = new URL(url)
  return /^(localhost|.*\.localhost|127(\.\d+){3}|0\.0\.0\.0|\[::1?\])$/.test(hostname)
}
