import { isEscaped } from './ranges.ts'

const blockStart = /(?<![^\n])[ \t>]*(?:[-+*][ \t]|\d{1,9}[.)][ \t]|#{1,6}[ \t]|(\|.*)|\r?(?=\n)|\r?$)/g

let last = { text: '', ends: [0] }

/** Finds the positions at which inline markup can't continue: blank lines, new blocks and table cells. */
export function findTextEnds(text: string): number[] {
  // Cached, because code and links are searched one after another in the same text.
  if (last.text === text) return last.ends
  const ends: number[] = []
  for (const { index, 0: start, 1: row = '' } of text.matchAll(blockStart)) {
    ends.push(index - 1)
    const rowStart = index + start.length - row.length
    for (const { index: bar } of row.matchAll(/\|/g)) if (!isEscaped(row, bar)) ends.push(rowStart + bar)
  }
  last = { text, ends: [...ends, text.length] }
  return last.ends
}
