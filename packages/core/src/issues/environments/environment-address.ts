/** Host and port of an address. Returns the text unchanged if it isn't an address. */
export const displayHost = (url: string): string => (URL.canParse(url) && new URL(url).host) || url

/** Whether an address points to the machine that opens it, like localhost. */
export function isLoopbackUrl(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { hostname } = new URL(url)
  return /^(localhost|.*\.localhost|127(\.\d+){3}|0\.0\.0\.0|\[::1?\])$/.test(hostname)
}
