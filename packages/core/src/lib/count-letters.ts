/** Counts letters, and all non-ASCII characters, because "ⓐ" or an emoji can be read, too. Markdown syntax doesn't count. */
export const countLetters = (text: string): number => text.match(/\p{L}|[^\p{ASCII}\p{Z}]/gu)?.length ?? 0
