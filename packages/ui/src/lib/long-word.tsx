import type { ReactNode } from 'react'
import { longGap } from '../markdown/wide-gap.ts'

/**
 * The browser needs seconds or minutes to break a word of many thousand letters into lines, because the shape of each letter can
 * depend on all others. Each part that this finds gets the class `long-word-part`, which separates it from the next one.
 */
export const longWordPart = /(\S{500})(?=\S)/gu

/** Splits a text so that its long gaps and the parts of its very long words can get their class. */
export const splitLongParts = (text: string): { part: string; className?: string }[] =>
  text
    .split(longGap)
    .flatMap((between, index) =>
      index % 2 === 1
        ? { part: between, className: 'long-gap' }
        : between
            .split(longWordPart)
            .map((part, place) => (place % 2 === 1 ? { part, className: 'long-word-part' } : { part })),
    )

/** Returns a text as React children, with its long gaps and very long words in parts. */
export function breakLongWords(text: string): ReactNode {
  const parts = splitLongParts(text)
  if (parts.every(({ className }) => !className)) return text
  return parts.map(({ part, className }, index) =>
    className ? (
      <span key={index} className={className}>
        {part}
      </span>
    ) : (
      part
    ),
  )
}
