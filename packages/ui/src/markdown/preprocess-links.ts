import { findCodeRanges } from './code-ranges.ts'
import { detectMarkdownLinks, type DetectedLink } from './detect-links.ts'
import { escapeLinkText, markdownDestination } from './escapes.ts'
import { findHtmlTagRanges, findMarkdownLinkRanges } from './link-ranges.ts'
import { isEscaped, RangeSet, type Range } from './ranges.ts'

const linkedBy = ({ start, end }: DetectedLink, text: string) => {
  const before = text.slice(Math.max(0, start - 2), start)
  const pair = (text[start - 1] ?? '') + (text[end] ?? '')
  return before === '](' || before === '][' || pair === '[]' || pair === '<>'
}

/** Addresses between angle brackets are links already, whatever signs they hold. */
const findBracketedAddresses = (text: string): Range[] =>
  Array.from(text.matchAll(/<[a-z][a-z\d+.-]{1,31}:[^\s<>]*>/gi), ({ 0: found, index: start }) => ({
    start,
    end: start + found.length,
  }))

/**
 * Markdown that shows an address as it is and leads to it. A "$" or "==" in the text and another in the target would make a
 * formula or a highlight of what is between them.
 */
const asLink = ({ text, target }: DetectedLink) =>
  `[${escapeLinkText(text)}](${markdownDestination(target)})`.replace(/(?<!\\)\$|(?<==)=/g, '\\$&')

/** Turns bare addresses and file paths into links, except where they are code, part of a link, or in an HTML tag. */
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
    // With "!" right before it, a link would be a picture.
    const followsBang = text[link.start - 1] === '!' && !isEscaped(text, link.start - 1)
    result += followsBang ? `${text.slice(done, link.start - 1)}\\!` : text.slice(done, link.start)
    result += asLink(link)
    done = link.end
  }
  return result + text.slice(done)
}
