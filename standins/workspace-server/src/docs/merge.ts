interface Change {
  start: number
  end: number
  blocks: string[]
}

const blocksOf = (text: string) => text.split(/\n{2,}/)

/** The range of blocks that an edit changed. */
function changeFrom(base: string[], next: string[]): Change {
  let start = 0
  while (start < base.length && start < next.length && base[start] === next[start]) start += 1
  let [end, nextEnd] = [base.length, next.length]
  while (end > start && nextEnd > start && base[end - 1] === next[nextEnd - 1]) {
    end -= 1
    nextEnd -= 1
  }
  return { start, end, blocks: next.slice(start, nextEnd) }
}

/** Merges two edits of the same text. Undefined if both changed the same block or inserted at the same position. */
export function mergeTexts(base: string, mine: string, theirs: string): string | undefined {
  if (mine === theirs || mine === base) return theirs
  if (theirs === base) return mine
  const start = blocksOf(base)
  const [first, second] = [changeFrom(start, blocksOf(mine)), changeFrom(start, blocksOf(theirs))].toSorted(
    (one, other) => one.start - other.start,
  ) as [Change, Change]
  if (first.end > second.start || first.start === second.start) return undefined
  return [
    ...start.slice(0, first.start),
    ...first.blocks,
    ...start.slice(first.end, second.start),
    ...second.blocks,
    ...start.slice(second.end),
  ].join('\n\n')
}
