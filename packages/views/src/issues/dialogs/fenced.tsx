import type { ReactNode } from 'react'

/** An invisible character that doesn't occur in names. */
const FENCE = '\u2063'

/**
 * Marks a value before it is inserted into a translated sentence. `boldFenced` then finds it, whatever the order of words in that language.
 */
export const fenced = (value: string): string => `${FENCE}${value}${FENCE}`

/** Renders a sentence with its marked values in bold. */
export function boldFenced(text: string): ReactNode {
  const pieces = text.split(FENCE)
  if (pieces.length < 3) return text
  return pieces.map((piece, at) =>
    at % 2 === 0 ? (
      piece
    ) : (
      <strong key={at} className="font-semibold text-foreground">
        {piece}
      </strong>
    ),
  )
}
