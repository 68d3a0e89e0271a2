export interface DiffLine {
  /** A gap replaces hidden unchanged lines. */
  kind: 'context' | 'remove' | 'add' | 'gap'
  /** The line without its +/- sign. For a gap, the header of the hunk or an empty string. */
  text: string
  /** Number of hidden lines in a gap, if known. */
  hidden?: number
}

/** Limits time and memory, which grow with the product of both line counts. Above it, all lines are shown as removed and added. */
const MAX_DIFF_CELLS = 4_000_000

/** Number of unchanged lines to show before and after a change. */
const DIFF_CONTEXT_LINES = 3

const as = (kind: DiffLine['kind'], lines: readonly string[]): DiffLine[] => lines.map((text) => ({ kind, text }))

/** A minimal line diff. Within a block of changes, removed lines come first. */
export function diffTraceLines(before: readonly string[], after: readonly string[]): DiffLine[] {
  const [rows, columns] = [before.length, after.length]
  if (rows * columns > MAX_DIFF_CELLS) return [...as('remove', before), ...as('add', after)]
  const width = columns + 1
  /** For each pair of line numbers, the length of the longest common subsequence of the rest. */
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

/** Replaces long blocks of unchanged lines with gaps. */
export function collapseDiffContext(lines: readonly DiffLine[], contextLines = DIFF_CONTEXT_LINES): DiffLine[] {
  const collapsed: DiffLine[] = []
  for (let start = 0; start < lines.length;) {
    if (lines[start]!.kind !== 'context') {
      collapsed.push(lines[start++]!)
      continue
    }
    let end = start
    while (lines[end]?.kind === 'context') end += 1
    const head = start === 0 ? 0 : contextLines
    const tail = end === lines.length ? 0 : contextLines
    const hidden = end - start - head - tail
    if (hidden <= 1) collapsed.push(...lines.slice(start, end))
    else {
      collapsed.push(...lines.slice(start, start + head), { kind: 'gap', text: '', hidden })
      collapsed.push(...lines.slice(end - tail, end))
    }
    start = end
  }
  return collapsed
}
