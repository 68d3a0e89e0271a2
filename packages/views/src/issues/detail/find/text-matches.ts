/** A match within one text node. */
export interface TextMatch {
  node: Text
  start: number
  end: number
}

const SKIP_TAGS = new Set(['SCRIPT', 'STYLE', 'TEMPLATE', 'NOSCRIPT', 'TEXTAREA', 'SELECT', 'IFRAME'])
const IGNORED = 'data-find-ignore'

/** The offsets of all non-overlapping matches. */
function* occurrences(text: string, needle: string): Generator<number> {
  for (let at = text.indexOf(needle); at >= 0; at = text.indexOf(needle, at + needle.length)) yield at
}

export const countOccurrences = (text: string, needle: string): number => [...occurrences(text, needle)].length

/** Maps offsets in the lower-cased text to the original. They differ, because some letters such as "İ" become longer. */
function originalPlaces(text: string): number[] {
  const places: number[] = []
  let at = 0
  for (const character of text) {
    for (let more = character.toLowerCase().length; more > 0; more -= 1) places.push(at)
    at += character.length
  }
  return [...places, at]
}

/** Case-insensitive matches in a text node. `needle` must be lower-cased. */
function matchesInText(node: Text, needle: string): TextMatch[] {
  const { data } = node
  const text = data.toLowerCase()
  const found = [...occurrences(text, needle)]
  if (found.length === 0 || text.length === data.length)
    return found.map((start) => ({ node, start, end: start + needle.length }))
  const places = originalPlaces(data)
  return found.map((at) => {
    const last = places[at + needle.length - 1]!
    const end = places.find((place) => place > last) ?? data.length
    return { node, start: places[at]!, end }
  })
}

/** The matches in an element's text, in document order. No match spans two text nodes. */
export function collectTextMatches(root: Element, query: string, skip?: Element | null): TextMatch[] {
  const needle = query.toLowerCase()
  if (needle === '') return []
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) => {
    if (!(node instanceof Element)) return NodeFilter.FILTER_ACCEPT
    const isLeftOut = node === skip || SKIP_TAGS.has(node.tagName) || node.hasAttribute(IGNORED)
    return isLeftOut ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP
  })
  const matches: TextMatch[] = []
  for (let node = walker.nextNode(); node; node = walker.nextNode())
    if (node instanceof Text && node.data.trim() !== '') matches.push(...matchesInText(node, needle))
  return matches
}
