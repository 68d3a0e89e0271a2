export interface SearchableEmoji {
  label: string
  tags: string[]
}

/** Lower case with a space around each word, so that words can be compared as parts of one text. */
function wordsOf(text: string): string {
  const words = text.toLowerCase().replace(/[^\p{L}\p{M}\p{N}+]+/gu, ' ')
  return ` ${words.trim()} `
}

function rankOf({ label, tags }: SearchableEmoji, query: string): number {
  const name = wordsOf(label)
  const others = tags.map(wordsOf)
  if (name === ` ${query} `) return 0
  if (name.includes(` ${query} `) || others.includes(` ${query} `)) return 1
  const all = [name, ...others].join()
  if (all.includes(` ${query}`)) return 2
  return all.includes(query) ? 3 : Infinity
}

/**
 * Returns the emojis whose name or tags contain the query. The one with exactly this name comes first, then those with it
 * as a word of the name or as a tag, then beginnings of words: "owl" finds the owl before the bowl.
 */
export function searchEmojis<Emoji extends SearchableEmoji>(emojis: readonly Emoji[], query: string): Emoji[] {
  const wanted = wordsOf(query).trim()
  if (!wanted) return []
  return emojis
    .map((emoji) => ({ emoji, rank: rankOf(emoji, wanted) }))
    .filter(({ rank }) => rank < Infinity)
    .toSorted((one, other) => one.rank - other.rank)
    .map(({ emoji }) => emoji)
}
