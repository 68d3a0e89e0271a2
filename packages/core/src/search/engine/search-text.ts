/** Text rules shared with the server's search. Both must return the same results in the same order. */

/** The white space characters by which the server splits words. They differ slightly from `\s`. */
const SEARCH_SPACE = /[\t-\r \u0085\u00a0\u1680\u2000-\u200a\u2028\u2029\u202f\u205f\u3000]+/

export const splitSearchTerms = (text: string): string[] => text.split(SEARCH_SPACE).filter((term) => term !== '')

/**
 * Escapes the phrase like the server does before it compares it with whole titles, although that comparison doesn't use
 * a pattern. A title with "_" or "%" therefore never matches itself exactly.
 */
export const escapeLike = (phrase: string): string =>
  phrase.replaceAll('\\', '\\\\').replaceAll(/[%_]/g, String.raw`\$&`)

/** The length of a text in UTF-8 bytes, which the server uses for limits. */
export function utf8Length(text: string): number {
  let length = 0
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index)
    if (unit < 0x80) length += 1
    else if (unit < 0x800) length += 2
    else if (unit >= 0xd800 && unit <= 0xdbff && index + 1 < text.length) {
      length += 4
      index++
    } else length += 3
  }
  return length
}

const TIMESTAMP = /^(.*?)(?:\.(\d+))?(Z|[+-]\d\d:\d\d)$/

/**
 * Parses a time to microseconds since 1970, because the server sorts by them and `Date` only has milliseconds. 0 for an
 * invalid time.
 */
export function timestampMicros(value: string): number {
  const [, whole = '', fraction = '', zone = ''] = TIMESTAMP.exec(value) ?? []
  const seconds = Date.parse(whole + zone)
  if (whole && !Number.isNaN(seconds)) return seconds * 1000 + Number(fraction.slice(0, 6).padEnd(6, '0'))
  return (Date.parse(value) || 0) * 1000
}

const SNIPPET_WHOLE = 120
const SNIPPET_BEFORE = 40
const SNIPPET_AFTER = 80

function findRunes(runes: readonly string[], sought: readonly string[]): number {
  if (sought.length === 0) return -1
  for (let start = 0; start + sought.length <= runes.length; start++)
    if (sought.every((rune, index) => runes[start + index] === rune)) return start
  return -1
}

/**
 * An excerpt around the query, or around its first matching word. Counts code points, so that no character is cut in
 * half.
 */
export function extractSnippet(content: string, query: string): string {
  const runes = Array.from(content)
  const lower = Array.from(content.toLowerCase())
  const phrase = query.toLowerCase()
  const soughtPhrase = Array.from(phrase)
  let match = { start: findRunes(lower, soughtPhrase), length: soughtPhrase.length }
  if (match.start < 0) {
    const terms = splitSearchTerms(phrase)
    if (terms.length > 1)
      for (const term of terms) {
        const sought = Array.from(term)
        const start = findRunes(lower, sought)
        if (start >= 0 && (match.start < 0 || start < match.start)) match = { start, length: sought.length }
      }
  }
  if (match.start < 0) return runes.length > SNIPPET_WHOLE ? `${runes.slice(0, SNIPPET_WHOLE).join('')}...` : content

  const start = Math.max(0, match.start - SNIPPET_BEFORE)
  const end = Math.min(runes.length, match.start + match.length + SNIPPET_AFTER)
  return `${start > 0 ? '...' : ''}${runes.slice(start, end).join('')}${end < runes.length ? '...' : ''}`
}
