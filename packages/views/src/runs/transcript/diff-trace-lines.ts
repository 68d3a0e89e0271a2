export interface DiffLine {
  /** A gap stands for unchanged lines that are not shown. */
  kind: 'context' | 'remove' | 'add' | 'gap'
  /** Without a sign for its kind. Of a gap: the header of a hunk, or nothing. */
  text: string
  /** How many lines a gap stands for, where that is known. */
  hidden?: number
}

/** The comparison takes time and memory for each pair of lines, so longer texts are shown as removed and added in full. */
const MAX_DIFF_CELLS = 4_000_000

/** Unchanged lines that stay visible on each side of a change. */
const DIFF_CONTEXT_LINES = 3

const as = (kind: DiffLine['kind'], lines: readonly string[]): DiffLine[] => lines.map((text) => ({ kind, text }))

/** A minimal line diff. Within a block of changes, removed lines come first. */
export function diffTraceLines(before: readonly string[], after: readonly string[]): DiffLine[] {
  const [rows, columns] = [before.length, after.length]
  if (rows * columns > MAX_DIFF_CELLS) return [...as('remove', before), ...as('add', after)]
  const width = columns + 1
  /** The length of the longest common subsequence from each pair of lines to the end. */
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

/** Replaces long stretches of unchanged lines by gaps. */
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
