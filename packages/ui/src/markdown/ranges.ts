/** A range in a text. `start` is inclusive, `end` is exclusive. */
export interface Range {
  start: number
  end: number
}

/** Finds the range at a position efficiently. Adjacent and overlapping ranges are merged. */
export class RangeSet {
  readonly ranges: Range[] = []

  constructor(ranges: Iterable<Range>) {
    for (const { start, end } of [...ranges].toSorted((a, b) => a.start - b.start)) {
      const last = this.ranges.at(-1)
      if (last && start <= last.end) last.end = Math.max(last.end, end)
      else this.ranges.push({ start, end })
    }
  }

  at(position: number): Range | undefined {
    return this.overlapping({ start: position, end: position + 1 })
  }

  overlapping({ start, end }: Range): Range | undefined {
    let [low, high] = [0, this.ranges.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.ranges[middle]!.end <= start) low = middle + 1
      else high = middle
    }
    const found = this.ranges[low]
    return found && found.start < end ? found : undefined
  }
}

export function isEscaped(text: string, position: number): boolean {
  let backslashes = 0
  while (text[position - 1 - backslashes] === '\\') backslashes++
  return backslashes % 2 === 1
}
