import { findLinkDefinitionRanges } from './block-scan.ts'
import { findCodeRanges } from './code-ranges.ts'
import { isEscaped, RangeSet, type Range } from './ranges.ts'
import { findTextEnds } from './text-ends.ts'

/** For each "[" the place of its "]", in running text. */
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

/** The place after the ")" that ends a link's address and title, when one begins at the "(" at `open`. */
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

/** Links and images with all that belongs to them, and the lines that define addresses for others. */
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
const closingAnchor = /<\/a\s*>/gi

/** HTML tags, so that nothing is changed in their attributes. An `a` goes up to its closing tag: its text is a link already. */
export function findHtmlTagRanges(text: string, codeRanges: Range[]): Range[] {
  if (!text.includes('<')) return []
  const code = new RangeSet(codeRanges)
  const found: Range[] = []
  openingTag.lastIndex = 0
  for (let match = openingTag.exec(text); match; match = openingTag.exec(text)) {
    const [tag, name] = match
    if (isEscaped(text, match.index) || code.at(match.index)) continue
    if (name!.toLowerCase() === 'a' && !tag.endsWith('/>'))
      openingTag.lastIndex = skip(closingAnchor, text, openingTag.lastIndex)
    found.push({ start: match.index, end: openingTag.lastIndex })
  }
  return found
}
