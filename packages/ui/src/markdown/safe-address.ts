const refused = /^(javascript|data|vbscript):/i

/** Whether a link of a text may be followed. Browsers skip control characters and white space in a scheme. */
export const isSafeAddress = (address: string): boolean => !refused.test(address.replace(/[\p{Cc}\s]/gu, ''))
