import { Fragment } from 'react'

/** Splits a text at the matches of a query. Elements with an odd index are matches. */
export function splitAtMatches(text: string, query: string): string[] {
  const phrase = query.trim()
  if (phrase === '') return [text]
  // The phrase comes before its words, because a regular expression uses the first alternative that matches.
  const patterns = [...new Set([phrase, ...phrase.split(/\s+/)])]
  const escaped = patterns.map((pattern) => pattern.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  return text.split(new RegExp(`(${escaped.join('|')})`, 'gi'))
}

/** Highlights the parts of a text that match a query. */
export const HighlightText = ({ text, query }: { text: string; query: string }) =>
  splitAtMatches(text, query).map((part, index) =>
    index % 2 === 0 ? (
      <Fragment key={index}>{part}</Fragment>
    ) : (
      <mark key={index} className="rounded-[2px] bg-find-match text-find-match-foreground">
        {part}
      </mark>
    ),
  )
