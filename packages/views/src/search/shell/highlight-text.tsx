import { Fragment } from 'react'

/** The parts of a text in order: plain ones at even places, matches at odd ones. */
export function splitAtMatches(text: string, query: string): string[] {
  const phrase = query.trim()
  if (phrase === '') return [text]
  // The whole phrase comes first, since the first alternative that matches wins.
  const patterns = [...new Set([phrase, ...phrase.split(/\s+/)])]
  const escaped = patterns.map((pattern) => pattern.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  return text.split(new RegExp(`(${escaped.join('|')})`, 'gi'))
}

/** Marks what matches a search. */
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
