/** Splits an app address into its path and the rest, which begins with "?" or "#" or is empty. */
export function splitTabUrl(url: string): { pathname: string; suffix: string } {
  const cut = url.search(/[?#]/)
  return cut < 0 ? { pathname: url, suffix: '' } : { pathname: url.slice(0, cut), suffix: url.slice(cut) }
}

/** The query of what `splitTabUrl` calls the suffix. A question mark inside a fragment begins none. */
export function searchParamsOfSuffix(suffix: string): URLSearchParams {
  return new URLSearchParams(suffix.startsWith('?') ? suffix.split('#', 1)[0] : '')
}

export const segmentsOf = (pathname: string): string[] => pathname.split('/').filter(Boolean)
