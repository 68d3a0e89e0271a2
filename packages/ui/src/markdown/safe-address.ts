const refused = /^(javascript|data|vbscript):/i

/**
 * Whether a link's URL can be opened safely. Control characters and white space are removed first, because browsers
 * ignore them in a scheme.
 */
export const isSafeAddress = (address: string): boolean => !refused.test(address.replace(/[\p{Cc}\s]/gu, ''))

/** Encodes a character for a URL, also brackets and others that `encodeURIComponent` leaves as they are. */
export const percentEncode = (character: string) =>
  character < '\x80'
    ? `%${character.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')}`
    : encodeURIComponent(character)

/**
 * Returns a URL to copy. Readers may not have seen all of it, so characters that could start or end a command in a terminal are
 * percent-encoded. The URL still opens the same page.
 */
export const harmlessAddress = (address: string): string =>
  address.toWellFormed().replace(/[^\p{L}\p{M}\p{N}\-._~:/?#[\]@!&=+,%]/gu, percentEncode)
