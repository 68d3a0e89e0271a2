/** Returns a text without ASCII punctuation and blanks. Shows whether a rendered text has everything that its source says. */
export const wordsIn = (text: string): string => text.replace(/[[\p{ASCII}\s]--[a-z\d]]+/giv, '')
