import { findCodeRanges } from './code-ranges.ts'
import { detectMarkdownLinks } from './detect-links.ts'
import { findHtmlTagRanges, findMarkdownLinkRanges } from './link-ranges.ts'
import { RangeSet } from './ranges.ts'

export const ISSUE_IDENTIFIER_PATTERN = /^[A-Z][A-Z0-9]*-\d+$/

/** Whether a mention refers to an issue by identifier instead of id. */
export const isIssueIdentifier = (value: string): boolean => ISSUE_IDENTIFIER_PATTERN.test(value)

// Matches an identifier such as "ABC-12", but not inside a longer word, a path or a file name.
const identifier = /(?<![\w./-])[A-Z][A-Z0-9]*-\d+(?![\w/-]|\.[a-z0-9])/gi

/**
 * Converts issue identifiers to mentions. Only use it for display, because an editor would save the identifier as the
 * issue's id.
 */
export function preprocessIssueIdentifiers(text: string): string {
  if (!/\b[A-Z][A-Z0-9]*-\d/.test(text)) return text
  const codeRanges = findCodeRanges(text)
  const code = new RangeSet(codeRanges)
  const taken = new RangeSet([
    ...findMarkdownLinkRanges(text, codeRanges),
    ...findHtmlTagRanges(text, codeRanges),
    ...detectMarkdownLinks(text),
  ])
  return text.replace(identifier, (found, start: number) => {
    const free = isIssueIdentifier(found) && !code.at(start) && !taken.overlapping({ start, end: start + found.length })
    return free ? `[${found}](mention://issue/${found})` : found
  })
}
