const mayHide = /[\u202A-\u202E\u2066-\u2069\u{E0000}-\u{E0FFF}]/u
const hiding = /\p{RGI_Emoji}|\p{Script=Han}\p{Variation_Selector}|([\u202A-\u202E\u2066-\u2069\u{E0000}-\u{E0FFF}])/gv

/**
 * Removes characters that give the words of a text another order, and those that spell invisible words. Readers would copy something
 * else than they see. The flags of England, Scotland and Wales contain some of them.
 */
export const withoutHiddenWords = (text: string): string =>
  mayHide.test(text) ? text.replace(hiding, (found, hidden?: string) => (hidden ? '' : found)) : text
