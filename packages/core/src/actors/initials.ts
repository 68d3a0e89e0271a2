const graphemes = new Intl.Segmenter()
/** Matches text without multi-unit characters. Splitting into graphemes is slow, and lists do it thousands of times. */
const isPlain = (text: string) => /^[ -~]*$/.test(text)

/** Returns the first characters of a text. An emoji or an accented letter counts as one. */
export function firstOf(text: string, count: number): string {
  if (isPlain(text)) return text.slice(0, count)
  let end = 0
  for (const { index, segment } of graphemes.segment(text)) {
    if (count-- === 0) break
    end = index + segment.length
  }
  return text.slice(0, end)
}

const known = new Map<string, string>()

/** The first letters of the first two words. */
export function initialsOf(name: string): string {
  let initials = known.get(name)
  if (initials === undefined) {
    const words = name.split(' ').filter(Boolean).slice(0, 2)
    const letters = words.map((word) => firstOf(word, 1)).join('')
    initials = firstOf(letters.toUpperCase(), 2)
    // The cache is limited, because every keystroke in a name field adds an entry.
    if (known.size >= 5000) known.clear()
    known.set(name, initials)
  }
  return initials
}
