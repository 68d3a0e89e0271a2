import { findCodeRanges } from './code-ranges.ts'
import { detectMarkdownLinks, type DetectedLink } from './detect-links.ts'
import { escapeLinkText, markdownDestination } from './escapes.ts'
import { findHtmlTagRanges, findMarkdownLinkRanges } from './link-ranges.ts'
import { isEscaped, RangeSet, type Range } from './ranges.ts'

const linkedBy = ({ start, end }: DetectedLink, text: string) => {
  const before = text.slice(Math.max(0, start - 2), start)
  const pair = (text[start - 1] ?? '') + (text[end] ?? '')
  return before === '](' || before === '][' || pair === '[]' || (pair === '<>' && !isEscaped(text, start - 1))
}

/** Finds URLs in angle brackets, which are already links. */
const findBracketedAddresses = (text: string): Range[] =>
  Array.from(text.matchAll(/<[a-z][a-z\d+.-]{1,31}:[^\s<>]*>/gi))
    .filter(({ index }) => !isEscaped(text, index))
    .map(({ 0: found, index: start }) => ({ start, end: start + found.length }))

/**
 * Creates a Markdown link whose text is the URL itself. "$" and "=" are escaped, because one in the text and another in
 * the target would otherwise form a formula or highlight.
 */
const asLink = ({ text, target }: DetectedLink) =>
  `[${escapeLinkText(text)}](${markdownDestination(target)})`.replace(/(?<!\\)\$|(?<==)=/g, '\\$&')

/** Converts URLs and file paths to links, except in code, links and HTML tags. */
export function preprocessLinks(text: string): string {
  const links = detectMarkdownLinks(text)
  if (links.length === 0) return text
  const codeRanges = findCodeRanges(text)
  const code = new RangeSet(codeRanges)
  const taken = new RangeSet([
    ...findMarkdownLinkRanges(text, codeRanges),
    ...findHtmlTagRanges(text, codeRanges),
    ...findBracketedAddresses(text),
  ])
  let [result, done] = ['', 0]
  for (const link of links) {
    if (code.at(link.start) || taken.overlapping(link) || linkedBy(link, text)) continue
    // With a "!" directly before it, the link would become an image.
    const followsBang = text[link.start - 1] === '!' && !isEscaped(text, link.start - 1)
    result += followsBang ? `${text.slice(done, link.start - 1)}\\!` : text.slice(done, link.start)
    result += asLink(link)
    done = link.end
  }
  return result + text.slice(done)
}
