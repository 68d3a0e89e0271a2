import { findCodeRanges } from '@quorvel/ui/markdown/code-ranges.ts'
import { RangeSet, type Range } from '@quorvel/ui/markdown/ranges.ts'

export const BLANK_LINE_RE = /\r?\n[ \t]*\r?\n/

/** Returns code and formulas, where "==" is literal text. */
export const findLiteralRanges = (text: string): Range[] => findCodeRanges(text)

export interface HighlightMatch {
  inner: string
  /** The position after the closing "==". */
  end: number
}

/** Finds highlights such as `==this==` in a text. Stays fast if the text contains many "==". */
export class HighlightFinder {
  readonly #text: string
  readonly #literal: RangeSet
  readonly #closings: number[] = []

  constructor(text: string, literalRanges: Range[] = findLiteralRanges(text)) {
    this.#text = text
    this.#literal = new RangeSet(literalRanges)
    for (let at = text.indexOf('=='); at >= 0; at = text.indexOf('==', at + 1))
      if (at > 0 && !/\s/.test(text[at - 1]!) && !this.#literal.at(at)) this.#closings.push(at)
  }

  at(position: number): HighlightMatch | undefined {
    const start = position + 2
    if (!this.#text.startsWith('==', position) || /^\s?$/.test(this.#text.charAt(start))) return undefined
    let [low, high] = [0, this.#closings.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.#closings[middle]! <= start) low = middle + 1
      else high = middle
    }
    const close = this.#closings[low]
    if (close === undefined || this.#literal.at(position)) return undefined
    const inner = this.#text.slice(start, close)
    return BLANK_LINE_RE.test(inner) ? undefined : { inner, end: close + 2 }
  }
}

/** Returns the highlight that starts at a position, if there is one. Pass `ranges` if the literal ranges are already known. */
export function matchHighlightAt(text: string, at: number, ranges?: Range[]): HighlightMatch | undefined {
  return text.startsWith('==', at) ? new HighlightFinder(text, ranges).at(at) : undefined
}
