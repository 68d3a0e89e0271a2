/** A range of block indices. The end is exclusive. */
export type BlockRange = readonly [from: number, to: number]

/** Hiding fewer blocks than this isn't worth it. */
const LEAST_GAP = 8

/** Sorts the ranges and joins those that touch or are close together. */
export function joinRanges(ranges: BlockRange[], count: number): BlockRange[] {
  const joined: BlockRange[] = []
  for (const [start, end] of ranges.toSorted(([one], [other]) => one - other)) {
    const [from, to] = [Math.max(0, start), Math.min(count, end)]
    const last = joined.at(-1)
    if (last && from < last[1] + LEAST_GAP) joined[joined.length - 1] = [last[0], Math.max(last[1], to)]
    else if (to > from) joined.push([from, to])
  }
  return joined
}

export const gapsBetween = (ranges: BlockRange[]): BlockRange[] =>
  ranges.slice(1).map(([from], index) => [ranges[index]![1], from])

export const holds = (ranges: BlockRange[], [from, to]: BlockRange): boolean =>
  ranges.some(([start, end]) => start <= from && to <= end)
