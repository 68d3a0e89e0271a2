export interface DiffLine {
  kind: 'context' | 'remove' | 'add'
  text: string
}

/** Beyond so many pairs of lines a comparison would be felt. */
const MAX_DIFF_CELLS = 4_000_000

const as = (kind: DiffLine['kind'], lines: readonly string[]): DiffLine[] => lines.map((text) => ({ kind, text }))

/** The fewest lines to take away and to add that make one text of the other. */
export function diffTraceLines(before: readonly string[], after: readonly string[]): DiffLine[] {
  const [rows, columns] = [before.length, after.length]
  if (rows * columns > MAX_DIFF_CELLS) return [...as('remove', before), ...as('add', after)]
  const width = columns + 1
  /** How many lines both have in common from a pair of lines on. */
  const common = new Int32Array((rows + 1) * width)
  for (let i = rows - 1; i >= 0; i--)
    for (let j = columns - 1; j >= 0; j--)
      common[i * width + j] =
        before[i] === after[j]
          ? common[(i + 1) * width + j + 1]! + 1
          : Math.max(common[(i + 1) * width + j]!, common[i * width + j + 1]!)

  const lines: DiffLine[] = []
  let [i, j] = [0, 0]
  while (i < rows && j < columns) {
    if (before[i] === after[j]) {
      lines.push({ kind: 'context', text: before[i]! })
      i++
      j++
    } else if (common[(i + 1) * width + j]! >= common[i * width + j + 1]!)
      lines.push({ kind: 'remove', text: before[i++]! })
    else lines.push({ kind: 'add', text: after[j++]! })
  }
  return [...lines, ...as('remove', before.slice(i)), ...as('add', after.slice(j))]
}
