/** Returns a text without blanks and ASCII punctuation. Used to check that the page shows all words of a source. */
export const wordsIn = (text: string): string => text.replace(/[[\p{ASCII}\s]--[a-z\d]]+/giv, '')
