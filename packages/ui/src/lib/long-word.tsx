import type { ReactNode } from 'react'

/**
 * The browser needs seconds or minutes to break a word of many thousand letters into lines, because the shape of each letter can
 * depend on all others. Each part that this finds gets the class `long-word-part`, which separates it from the next one.
 */
export const longWordPart = /(\S{500})(?=\S)/gu

/** Returns a text as React children, with its very long words in parts. */
export function breakLongWords(text: string): ReactNode {
  const parts = text.split(longWordPart)
  if (parts.length === 1) return text
  return parts.map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      <span key={index} className="long-word-part">
        {part}
      </span>
    ),
  )
}
