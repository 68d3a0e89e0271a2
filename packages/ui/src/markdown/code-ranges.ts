import { findBlockCodeRanges } from './block-scan.ts'
import { isEscaped, RangeSet, type Range } from './ranges.ts'

/** Formulas: `$$` up to the next `$$`, also over several lines, or `$` up to the next `$` on its line. */
function findMathRanges(text: string, code: RangeSet): Range[] {
  if (!text.includes('$')) return []
  const found: Range[] = []
  const pattern = /(?<![\\$])(?:\$\$[^]*?\$\$|\$(?!\$)[^$\n]+\$(?!\$))/g
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    const around = code.at(match.index)
    if (around) pattern.lastIndex = around.end
    else found.push({ start: match.index, end: pattern.lastIndex })
  }
  return found
}

/** Code between backticks: closed by a run as long as the one that opened it, before the next blank line. */
function findInlineCodeRanges(text: string, blockCode: RangeSet, math: RangeSet): Range[] {
  if (!text.includes('`')) return []
  const runs = [...text.matchAll(/`+/g)].map(({ index, 0: { length } }) => {
    const skipped = isEscaped(text, index) ? 1 : 0
    return { start: index + skipped, length: length - skipped, next: -1 }
  })
  const nextOfLength = new Map<number, number>()
  for (let index = runs.length - 1; index >= 0; index--) {
    const run = runs[index]!
    run.next = nextOfLength.get(run.length) ?? -1
    nextOfLength.set(run.length, index)
  }
  const blankLines = [...text.matchAll(/\n[ \t\r]*(?=\n)/g)].map(({ index }) => index)
  const found: Range[] = []
  let [free, blank] = [0, 0]
  for (const { start, length, next } of runs) {
    if (start < free || length === 0 || next < 0) continue
    while (blankLines[blank]! < start) blank++
    const end = runs[next]!.start + length
    if (blankLines[blank]! < end) continue
    const around = blockCode.overlapping({ start, end }) ?? math.at(start)
    if (!around) found.push({ start, end })
    free = around?.end ?? end
  }
  return found
}

/** Everything that is to be read literally: blocks of code, formulas, and code within a line. */
export function findCodeRanges(text: string): Range[] {
  const blocks = findBlockCodeRanges(text)
  const blockCode = new RangeSet(blocks)
  const math = findMathRanges(text, blockCode)
  return [...blocks, ...math, ...findInlineCodeRanges(text, blockCode, new RangeSet(math))]
}
