import { findHtmlBlockRanges, findLinkDefinitionRanges } from './block-scan.ts'
import { findCodeRanges } from './code-ranges.ts'
import { isEscaped, RangeSet, type Range } from './ranges.ts'
import { findTextEnds } from './text-ends.ts'

/** Maps the position of each "[" to that of the matching "]". Brackets in code are ignored. */
function matchBrackets(text: string, code: RangeSet): Map<number, number> {
  const pairs = new Map<number, number>()
  const textEnds = findTextEnds(text)
  let open: number[] = []
  let nextTextEnd = 0
  for (const { index, 0: found } of text.matchAll(/\\[^]|[[\]]/g)) {
    if (textEnds[nextTextEnd]! <= index) {
      open = []
      while (textEnds[nextTextEnd]! <= index) nextTextEnd++
    }
    if (found.length > 1 || code.at(index)) continue
    if (found === '[') open.push(index)
    else if (open.length > 0) pairs.set(open.pop()!, index)
  }
  return pairs
}

const destinationInBrackets = /\s*<(?:[^<>\\\n]|\\.)*>/y
const title = /\s+(?:"(?:[^"\\]|\\[^])*"|'(?:[^'\\]|\\[^])*'|\((?:[^()\\]|\\[^])*\))/y
const space = /\s*/y

const skip = (pattern: RegExp, text: string, from: number) => {
  pattern.lastIndex = from
  return pattern.test(text) ? pattern.lastIndex : from
}

/**
 * Returns the position after the ")" that ends a link's URL and title. `open` is the position of the "(". Returns
 * undefined if no link starts there.
 */
function findDestinationEnd(text: string, open: number): number | undefined {
  let position = skip(destinationInBrackets, text, open + 1)
  if (position === open + 1) {
    position = skip(space, text, position)
    for (let depth = 0; position < text.length; position++) {
      const character = text[position]!
      if (character === '\\') position++
      else if (character === '(') depth++
      else if (/\s/.test(character) || (character === ')' && depth-- === 0)) break
    }
  }
  position = skip(space, text, skip(title, text, position))
  return text[position] === ')' ? position + 1 : undefined
}

/** Finds the ranges of complete links and images, and of link definitions. */
export function findMarkdownLinkRanges(text: string, codeRanges: Range[] = findCodeRanges(text)): Range[] {
  if (!text.includes('[')) return []
  const definitions = findLinkDefinitionRanges(text)
  const defined = new RangeSet(definitions)
  const brackets = matchBrackets(text, new RangeSet(codeRanges))
  const found = [...definitions]
  let free = 0
  for (const [open, close] of [...brackets].toSorted(([a], [b]) => a - b)) {
    if (open < free || defined.at(open)) continue
    const next = text[close + 1]
    const referenceEnd = next === '[' ? brackets.get(close + 1) : undefined
    const end = next === '(' ? findDestinationEnd(text, close + 1) : referenceEnd && referenceEnd + 1
    if (end === undefined) continue
    const isImage = text[open - 1] === '!' && !isEscaped(text, open - 1)
    found.push({ start: isImage ? open - 1 : open, end })
    free = end
  }
  return found
}

const attribute = /\s+[a-z_:][\w.:-]*(?:\s*=\s*(?:[^\s"'=<>`]+|'[^']*'|"[^"]*"))?/.source
const openingTag = new RegExp(`<([a-z][a-z0-9-]*)(?:${attribute})*\\s*/?>`, 'gi')
// Matches the end of elements whose content is already a link or code.
const closingTag = /<\/(a|code|pre)\s*>/gi

/** Returns a function for the end of the next closing tag. Call it with ascending positions. */
function findClosingTags(text: string) {
  const tags = Array.from(text.matchAll(closingTag), ({ 0: tag, 1: name, index }) => ({
    name: name!.toLowerCase(),
    start: index,
    end: index + tag.length,
  }))
  const next: Record<string, number> = { a: 0, code: 0, pre: 0 }
  return (name: string, from: number): number | undefined => {
    let at = next[name]
    if (at === undefined) return undefined
    while (tags[at] && (tags[at]!.name !== name || tags[at]!.start < from)) at++
    next[name] = at
    return tags[at]?.end
  }
}

function findComments(text: string): Range[] {
  const found: Range[] = []
  const last = text.lastIndexOf('-->')
  for (let start = text.indexOf('<!--'); start >= 0 && start < last; start = text.indexOf('<!--', found.at(-1)!.end))
    found.push({ start, end: text.indexOf('-->', start) + 3 })
  return found
}

/**
 * Finds the ranges of HTML tags, comments and blocks, which must not be changed. The range of an `a` or `code` element
 * includes its content.
 */
export function findHtmlTagRanges(text: string, codeRanges: Range[]): Range[] {
  if (!text.includes('<')) return []
  const code = new RangeSet(codeRanges)
  const isFree = (position: number) => !isEscaped(text, position) && !code.at(position)
  const found = [...findHtmlBlockRanges(text), ...findComments(text).filter(({ start }) => isFree(start))]
  const closingEnd = findClosingTags(text)
  openingTag.lastIndex = 0
  for (let match = openingTag.exec(text); match; match = openingTag.exec(text)) {
    const [tag, name] = match
    if (!isFree(match.index)) continue
    if (!tag.endsWith('/>'))
      openingTag.lastIndex = closingEnd(name!.toLowerCase(), openingTag.lastIndex) ?? openingTag.lastIndex
    found.push({ start: match.index, end: openingTag.lastIndex })
  }
  return found
}
