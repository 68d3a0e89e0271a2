import { findBlockCodeRanges } from './block-scan.ts'
import { formulaSource } from './formula.ts'
import { RangeSet, type Range } from './ranges.ts'
import { findTextEnds } from './text-ends.ts'

// Matches a formula between "$$". Excludes "$$x$$ and more", which is an inline formula.
const blockMath = /\$\$(?![^\n]*\$\$[^\r\n])(?:[^\n]+|[^\n]*\n[^]*?)\$\$(?=\r?\n|$)/y
const inlineMath = new RegExp(formulaSource, 'y')

const endOf = (pattern: RegExp, text: string, at: number) => {
  pattern.lastIndex = at
  return pattern.test(text) ? pattern.lastIndex : undefined
}

const lineStart = /(?:^|\n)(?:[ \t>]|(?:[-+*](?:[ \t]\[[ xX]\])?|\d{1,9}[.)])[ \t])*$/
const startsLine = (text: string, at: number) => lineStart.test(text.slice(Math.max(0, at - 100), at))

/** Finds the end of inline code: the next sequence of backticks with the same length. */
class CodeEnds {
  readonly #runs = new Map<number, { places: number[]; next: number }>()

  constructor(text: string) {
    for (const { index, 0: run } of text.matchAll(/`+/g)) {
      const runs = this.#runs.get(run.length)
      if (runs) runs.places.push(index)
      else this.#runs.set(run.length, { places: [index], next: 0 })
    }
  }

  /**
   * Returns the end of inline code that starts at `start` with `length` backticks. `start` must increase from call to
   * call.
   */
  after(start: number, length: number): number | undefined {
    const runs = this.#runs.get(length)
    if (!runs) return undefined
    while (runs.places[runs.next]! <= start) runs.next++
    const place = runs.places[runs.next]
    return place === undefined ? undefined : place + length
  }
}

/** Finds all ranges in which text must not be changed: code blocks, formulas and inline code. */
export function findCodeRanges(text: string): Range[] {
  const blocks = findBlockCodeRanges(text)
  if (!/[`$]/.test(text)) return blocks
  const blockCode = new RangeSet(blocks)
  const codeEnds = new CodeEnds(text)
  const textEnds = findTextEnds(text)
  const lastBlockMath = Math.max(
    text.lastIndexOf('$$\n'),
    text.lastIndexOf('$$\r'),
    text.endsWith('$$') ? text.length : 0,
  )
  const found = [...blocks]
  let nextTextEnd = 0
  const opening = /\\[^]|`+|\$/g
  for (let match = opening.exec(text); match; match = opening.exec(text)) {
    const [{ 0: run, index: start }, around] = [match, blockCode.at(match.index)]
    if (around) opening.lastIndex = around.end
    if (around || run.startsWith('\\')) continue
    const mayBeBlock = run === '$' && start < lastBlockMath && startsLine(text, start)
    const blockEnd = mayBeBlock ? endOf(blockMath, text, start) : undefined
    const end = blockEnd ?? (run === '$' ? endOf(inlineMath, text, start) : codeEnds.after(start, run.length))
    while (textEnds[nextTextEnd]! < start) nextTextEnd++
    if (end !== undefined && (blockEnd || end <= textEnds[nextTextEnd]!)) {
      found.push({ start, end })
      opening.lastIndex = end
    } else if (text.startsWith('$$', start)) opening.lastIndex = start + 2
  }
  return found
}
