import { isEscaped } from './ranges.ts'

const startsBlock = /^[ \t>]*(?:[-+*][ \t]|\d{1,9}[.)][ \t]|#{1,6}[ \t]|\||\r?$)/

/** Where running text ends, and with it whatever was opened in it: at blank lines, new blocks, and the cells of a table. */
export function findTextEnds(text: string): number[] {
  const ends: number[] = []
  let start = 0
  for (const line of text.split('\n')) {
    if (startsBlock.test(line)) ends.push(start - 1)
    if (/^[ \t>]*\|/.test(line))
      for (let bar = line.indexOf('|'); bar >= 0; bar = line.indexOf('|', bar + 1))
        if (!isEscaped(line, bar)) ends.push(start + bar)
    start += line.length + 1
  }
  return [...ends, text.length]
}
