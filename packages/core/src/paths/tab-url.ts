import { decodeUriPart } from '../lib/decode-uri-part.ts'

/** Splits an application URL into its path and suffix. The suffix starts with "?" or "#" or is empty. */
export function splitTabUrl(url: string): { pathname: string; suffix: string } {
  const cut = url.search(/[?#]/)
  return cut < 0 ? { pathname: url, suffix: '' } : { pathname: url.slice(0, cut), suffix: url.slice(cut) }
}

/** Parses the query in a suffix from `splitTabUrl`. A question mark inside the fragment doesn't start a query. */
export function searchParamsOfSuffix(suffix: string): URLSearchParams {
  return new URLSearchParams(suffix.startsWith('?') ? suffix.split('#', 1)[0] : '')
}

export const segmentsOf = (pathname: string): string[] => pathname.split('/').filter(Boolean)

/**
 * Decodes an id in a path. Invalid percent escapes are kept, so that the page reports the record as missing instead of
 * crashing.
 */
export const decodeRouteParam = (param: string): string => decodeUriPart(param) ?? param
