import type { ReactNode } from 'react'

/** An invisible sign that stands in no name. */
const FENCE = '\u2063'

/** Marks a value of a sentence, so that it can be told from the words around it in every language. */
export const fenced = (value: string): string => `${FENCE}${value}${FENCE}`

/** The sentence with its marked values in bold. */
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
