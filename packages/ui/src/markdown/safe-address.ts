const refused = /^(javascript|data|vbscript):/i

/**
 * Whether a link's URL can be opened safely. Control characters and white space are removed first, because browsers
 * ignore them in a scheme.
 */
export const isSafeAddress = (address: string): boolean => !refused.test(address.replace(/[\p{Cc}\s]/gu, ''))
